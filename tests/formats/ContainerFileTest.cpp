#include "formats/ContainerFile.h"

#include "SampleCobs.h"
#include "formats/PrayFormat.h"
#include "formats/PrayTagBlock.h"
#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using PrayFormat::PrayChunk;
using PrayFormat::PrayTagBlock;
using testing::ElementsAre;

namespace {

constexpr char kGone[] =
    "This script is no longer in the file. The file may have been changed since the script was opened.";

/// Each script as "key | name | text".
std::vector<std::string> List(const std::string& file)
{
    ContainerFile container;
    EXPECT_TRUE(container.Parse(FileUtil::AsBytes(file))) << container.error;
    std::vector<std::string> lines;
    for (const ContainerScript& script : container.scripts)
        lines.push_back((script.key + " | " + script.name + " | " + script.text).utf8_string());
    return lines;
}

wxString ListError(const std::string& file)
{
    ContainerFile container;
    EXPECT_FALSE(container.Parse(FileUtil::AsBytes(file)));
    return container.error;
}

/// A file on disk, into which scripts are saved.
class StoredFile
{
public:
    explicit StoredFile(const std::string& bytes) : m_before(bytes), m_path(m_folder.Write("file", bytes).string()) {}

    /// The file after saving a script into it.
    std::string Save(const wxString& key, const wxString& text)
    {
        wxString error;
        EXPECT_TRUE(ContainerFile::SaveScript(m_path, key, text, error)) << error;
        return m_folder.Read("file");
    }

    wxString SaveError(const wxString& key, const wxString& text = "new")
    {
        wxString error;
        EXPECT_FALSE(ContainerFile::SaveScript(m_path, key, text, error));
        EXPECT_EQ(m_folder.Read("file"), m_before);
        return error;
    }

private:
    TemporaryFolder m_folder;
    std::string m_before;
    wxString m_path;
};

std::string FileWithEventScript(const std::string& script)
{
    return "cob2" + Block("agnt", kAgentNumbers + Z("") + Z("") + Z("") + Z("") + U16(1) + Z(script) + kAgentRest);
}

/// The file that held a script after an editor's text was saved in its place.
std::string SaveEventScript(const std::string& stored, const wxString& text)
{
    return StoredFile(FileWithEventScript(stored)).Save("cob2:0:event:0", text);
}

PrayChunk Chunk(const char (&type)[5], const std::string& name, const PrayTagBlock& tags)
{
    return {{type[0], type[1], type[2], type[3]}, name, PrayFormat::SerializeTagBlock(tags), true};
}

std::string PrayFile(const std::vector<PrayChunk>& chunks)
{
    std::vector<std::uint8_t> bytes;
    wxString error;
    EXPECT_TRUE(PrayFormat::WriteBytes(chunks, bytes, error)) << error;
    return std::string(FileUtil::AsText(bytes));
}

const PrayTagBlock kTwoScripts = {{{"Script Count", 2}},
                                  {{"Script 2", "two"},
                                   {"Script 1", "one"},
                                   {"Script 3", "beyond"},
                                   {"Script 1", "double"},
                                   {"Remove script", "gone"}}};

/// The first agent's name looks like a key.
const std::string kPray =
    PrayFile({Chunk("AGNT", "a:script:1", kTwoScripts), Chunk("FILE", "b", {}),
              Chunk("DSAG", "", {{{"Script Count", 1}}, {{"Script 1", "only"}, {"Remove script", ""}}})});

} // namespace

TEST(ContainerFile, ListsTheScriptsOfCreatures1)
{
    EXPECT_THAT(List(kCob1), ElementsAre("cob1:object:0 | Object Script 1 | scrp 2 1 5 1,stim,endm,",
                                         "cob1:object:1 | Object Script 2 | ",
                                         "cob1:install:0 | Install Script 1 | " + std::string(300, 'x'),
                                         "cob1:install:1 | Install Script 2 | inst"));
    const std::string one = U16(1) + std::string(14, '\0') + U16(0) + U16(1) + U32(0) + U8(4) + "inst";
    EXPECT_THAT(List(one), ElementsAre("cob1:install:0 | Install Script | inst"));
}

TEST(ContainerFile, ListsTheScriptsOfCreatures2)
{
    // Damage after the scripts, and bytes after the last block, don't matter.
    const std::string cut = Block("agnt", kAgentNumbers + Z("") + Z("") + Z("install") + Z("") + U16(1) + "event");
    EXPECT_THAT(List(kCob2 + cut + "rest"),
                ElementsAre("cob2:0:install | Toy - Install Script | inst,setv toys 1",
                            "cob2:0:remove | Toy - Removal Script | rtar 2 1 4,kill targ",
                            "cob2:0:event:0 | Toy - Event Script 1 | scrp 2 1 4 1,stim 1,endm",
                            "cob2:0:event:2 | Toy - Event Script 3 | stim 3", //
                            "cob2:2:install | Install Script | install", "cob2:2:event:0 | Event Script | event"));
    EXPECT_TRUE(List("cob2").empty());
}

TEST(ContainerFile, ListsTheScriptsOfAgentFiles)
{
    EXPECT_THAT(List(kPray), ElementsAre("pray:AGNT:a:script:1:script:1 | a:script:1 - Script 1 | one",
                                         "pray:AGNT:a:script:1:script:2 | a:script:1 - Script 2 | two",
                                         "pray:AGNT:a:script:1:remove | a:script:1 - Removal Script | gone",
                                         "pray:DSAG::script:1 | Script | only"));
    // A count like this must not mean as many look-ups.
    EXPECT_THAT(List(PrayFile({Chunk("AGNT", "x", {{{"Script Count", 0x7FFFFFFF}}, {{"Script 5", "s"}}})})),
                ElementsAre("pray:AGNT:x:script:5 | x - Script 5 | s"));
}

TEST(ContainerFile, DamagedFilesSayWhatIsWrong)
{
    EXPECT_EQ(ListError("cob"), "File too small to be a valid container");
    EXPECT_EQ(ListError(kCob1.substr(0, 23)), "COB1 file too small for header");
    EXPECT_EQ(ListError(U16(2) + kCob1.substr(2)), "Unexpected COB1 version: 2");
    EXPECT_EQ(ListError(kCob1.substr(0, 30)), "C1 string length exceeds file size");
    EXPECT_EQ(ListError("cob2agnt" + U32(1)), "COB2 block 'agnt' extends past EOF");
    EXPECT_EQ(ListError("cob2" + Block("agnt", "short")), "agnt block too small for fixed header");
}

TEST(ContainerFile, SavingChangesOneScriptOnly)
{
    const std::string install = U8(255) + U16(300) + std::string(300, 'x');
    std::string changed = kCob1;
    changed.replace(changed.find(install), install.size(), U8(15) + "setv var0 1,new");
    EXPECT_EQ(StoredFile(kCob1).Save("cob1:install:0", "  setv var0 1\n\n  new\n"), changed);

    const std::string file = kCob2 + kToyBlock + kToyBlock;
    const std::string toy =
        Block("agnt", kAgentNumbers + Z("Toy") + Z("A toy") + Z("inst,setv toys 1") + Z("new") + U16(3) +
                          Z("scrp 2 1 4 1,stim 1,endm") + Z("") + Z("stim 3") + kAgentRest);
    EXPECT_EQ(StoredFile(file).Save("cob2:2:remove", "new"), kCob2 + toy + kToyBlock);

    PrayTagBlock tags = kTwoScripts;
    tags.strings[1].second = "new\nlines";
    EXPECT_EQ(StoredFile(PrayFile({Chunk("AGNT", "a", {}), Chunk("AGNT", "a:script:1", kTwoScripts)}))
                  .Save("pray:AGNT:a:script:1:script:1", "new\nlines"),
              PrayFile({Chunk("AGNT", "a", {}), Chunk("AGNT", "a:script:1", tags)}));
}

TEST(ContainerFile, SavedScriptsKeepTheWrapperThatWasStored)
{
    const wxString edited = "scrp 2 1 4 1\n  new\nendm";
    const struct
    {
        const char* stored;
        const char* saved;
    } cases[] = {
        {"scrp 2 1 4 1,old,endm", "scrp 2 1 4 1,new,endm"},
        {"SCRP 2 1 4 1,old", "scrp 2 1 4 1,new"},
        {"old, ENDM ,", "new,endm"},
        {"* a note\nscrp 2 1 4 1\nold\nendm * done", "scrp 2 1 4 1,new,endm"},
        {"old", "new"},
        {"", "scrp 2 1 4 1,new,endm"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SaveEventScript(c.stored, edited), FileWithEventScript(c.saved)) << c.stored;
}

TEST(ContainerFile, AnUnchangedScriptGoesBackAsItWas)
{
    const char* const cases[][2] = {
        {"kill targ,* hm, setv ov00 1", "kill targ\n* hm, setv ov00 1"},
        {"doif va00 eq 1 stim 1,endi , stop,endm,", "doif va00 eq 1\n    stim 1\nendi\nstop\nendm"},
        {"* a note \n old\r\n\r\nend [a  b]", "* a note\nold\nend [a  b]\n"},
    };
    for (const auto& [stored, shown] : cases)
        EXPECT_EQ(SaveEventScript(stored, shown), FileWithEventScript(stored));

    // Where the user joined what a comma divided, or took a blank away, the text has changed.
    EXPECT_EQ(SaveEventScript("setv,ov00 1", "setv ov00 1"), FileWithEventScript("setv ov00 1"));
    EXPECT_EQ(SaveEventScript("setv  ov00 1", "setv ov00 1"), FileWithEventScript("setv ov00 1"));

    // So does what another program has put after an agent's tags.
    PrayFormat::PrayChunk agent = Chunk("AGNT", "a", kTwoScripts);
    ChunkData::Bytes bytes = agent.data.Get();
    bytes.push_back('x');
    agent.data = bytes;
    EXPECT_EQ(StoredFile(PrayFile({agent})).Save("pray:AGNT:a:script:1", "one"), PrayFile({agent}));
}

TEST(ContainerFile, SavedScriptsKeepTheirComments)
{
    EXPECT_EQ(SaveEventScript("old", "scrp 2 1 4 1\n  * why\n  new * here\n\nendm"),
              FileWithEventScript("* why\nnew * here"));
    EXPECT_EQ(SaveEventScript("* hm, old", "* hm\nold"), FileWithEventScript("* hm\nold"));
}

TEST(ContainerFile, MissingEventScriptsAreFilledUp)
{
    const std::string head = kAgentNumbers + Z("") + Z("") + Z("") + Z("") + U16(3);
    EXPECT_EQ(StoredFile("cob2" + Block("agnt", head + Z("first"))).Save("cob2:0:event:1", "new"),
              "cob2" + Block("agnt", head + Z("first") + Z("new") + Z("")));
}

TEST(ContainerFile, NeverSavesIntoAnotherScript)
{
    StoredFile cob1(kCob1);
    for (const char* key : {"cob1:object:2", "cob1:object:-1", "cob1:other:0", "cob2:0:install", "pray:AGNT:a:remove"})
        EXPECT_EQ(cob1.SaveError(key), kGone) << key;
    EXPECT_EQ(cob1.SaveError("cob1:object"), "Invalid COB1 key");
    EXPECT_EQ(cob1.SaveError("cob1:object:x"), "Invalid COB1 key");
    EXPECT_EQ(StoredFile(U16(2) + kCob1.substr(2)).SaveError("cob1:object:0"), kGone);

    StoredFile cob2(kCob2 + Block("agnt", "short"));
    for (const char* key : {"cob2:0:event:3", "cob2:0:event:x", "cob2:0:event", "cob2::install", "cob2:2:install",
                            "cob2:3:install", "cob1:install:0"})
        EXPECT_EQ(cob2.SaveError(key), kGone) << key;

    StoredFile pray(kPray);
    for (const char* key : {"pray:AGNT:a:script:1", "pray:AGNT:a:script:1:script:4", "pray:DSAG::script:0",
                            "pray:DSAG::script:1x", "pray:EGGS::remove", "cob2:0:install"})
        EXPECT_EQ(pray.SaveError(key), kGone) << key;
    EXPECT_EQ(pray.SaveError("pray:AGNT:a"), "Invalid PRAY key");

    StoredFile twins(PrayFile({Chunk("AGNT", "a", kTwoScripts), Chunk("AGNT", "a", kTwoScripts)}));
    EXPECT_TRUE(twins.SaveError("pray:AGNT:a:script:1").StartsWith("More than one agent"));
}

TEST(ContainerFile, RefusesCharactersThatTheGamesCannotStore)
{
    const wxString text = wxString::FromUTF8("sayn \xE2\x98\x83");
    EXPECT_TRUE(StoredFile(kCob1).SaveError("cob1:object:0", text).StartsWith("Remove or replace"));
    EXPECT_TRUE(StoredFile(kCob2).SaveError("cob2:0:install", text).StartsWith("Remove or replace"));
    EXPECT_TRUE(StoredFile(kPray).SaveError("pray:DSAG::script:1", text).StartsWith("Remove or replace"));
}

TEST(ContainerFile, AnyBytesAreReadWithoutHarm)
{
    ReadMutations({kCob1, kCob2, kPray}, [](std::string_view file) {
        ContainerFile container;
        const bool isRead = container.Parse(FileUtil::AsBytes(file));
        EXPECT_EQ(isRead, container.error.empty());
    });
}
