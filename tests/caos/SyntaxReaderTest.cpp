/*
 * Tests the two ways to read a table of script words: text lines with fields split by '|', and an
 * engine's archive, which is a header followed by a zlib stream. Body lays out the plain bytes of
 * an archive, Pack compresses them and puts the header in front, and ReadArchive hands the result
 * to the reader, if wanted with a second text that marks words of the Community Edition.
 * SampleBody gives most archive tests the same eight tables.
 */
#include "caos/SyntaxReader.h"

#include "core/FileUtil.h"
#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <string>
#include <vector>

namespace {

// The last two bytes belong to the header: a file that lacks the final one is read as text.
const std::string kHeader = "Creatures Evolution Engine - Archived information file. zLib 1.13 compressed.\x1A\x04";

/// Builds the body of an engine's table.
class Body
{
public:
    // Version 6 and eight tables fit SampleBody; other values serve to make bodies that are
    // refused.
    explicit Body(std::uint32_t version = 6, std::uint32_t tables = 8)
    {
        // After the version and a text come the two category names, which words refer to by index
        // from 0, and then the number of tables. \xC9 is a single-byte 'É' that the reader has to
        // turn into UTF-8.
        Number(0).Number(version).Text("name").Number(2).Text("Agents").Text("\xC9tats").Number(0).Number(tables);
    }

    // Appends four bytes, lowest first, so 6 becomes 06 00 00 00. Like the other writers it
    // returns the body, so that calls can be chained in file order.
    Body& Number(std::uint32_t number)
    {
        for (int shift = 0; shift < 32; shift += 8)
            m_bytes += static_cast<char>(number >> shift);
        return *this;
    }
    // Puts the length in bytes before the text; no zero byte ends it.
    Body& Text(std::string_view text)
    {
        Number(static_cast<std::uint32_t>(text.size()));
        m_bytes += text;
        return *this;
    }
    // The subTable is the index of the table with the words that may follow this one, as 7 does
    // for "NEW:" below; 0 stands for none.
    Body& Word(std::string_view word, std::string_view params, std::uint32_t subTable = 0, std::uint32_t category = 0)
    {
        // The order of the fields is the file format. "readable" comes back as paramText and
        // "h\xE9lp" as the description; no test looks at the 9s.
        return Number(9)
            .Text(word)
            .Text(params)
            .Number(0)
            .Number(subTable)
            .Text("readable")
            .Number(category)
            .Text("h\xE9lp")
            .Number(9);
    }

    const std::string& Bytes() const { return m_bytes; }

private:
    std::string m_bytes;
};

std::string Pack(const std::string& body)
{
    // This is an upper bound. compress sets size to the true length, and the resize cuts off the
    // unused rest.
    uLongf size = compressBound(body.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(body.data()), body.size());
    packed.resize(size);
    return kHeader + packed;
}

std::optional<CAOSSyntax> ReadArchive(const std::string& file, std::string_view ceText = {})
{
    return ReadSyntaxArchive(FileUtil::AsBytes(file), ceText);
}

/// Tables 0 to 7: statements, values, variables, values, text values, agents, nothing, the words after "NEW:".
std::string SampleBody()
{
    Body body;
    // "two words" has a space in its name and will be dropped. "subr" gives no parameters, yet the
    // reader supplies "#" for its label.
    body.Number(5).Word("SETV", "vd").Word("NEW:", "*", 7, 1).Word("two words", "").Word("doif", "c").Word("subr", "");
    body.Number(1).Word("posx", "");
    body.Number(1).Word("va00", "");
    body.Number(1).Word("name", "i");
    // "name" stands here and in the table of values before, so that the two lookups can be told
    // apart. Category 99 doesn't exist and has to come out empty.
    body.Number(2).Word("name", "s").Word("vtos", "d", 0, 99);
    body.Number(1).Word("targ", "");
    body.Number(0);
    body.Number(1).Word("SIMP", "-iii");
    return body.Bytes();
}

TEST(SyntaxReader, ReadsTextTables)
{
    // With six fields the fifth is the tick behaviour, and the sixth keeps any further bars. With
    // five, as for "help", the fifth is the description. "short" has too few fields, "empty" lacks
    // a description and the last line a name, so these three are dropped. "Command" with a capital
    // is no known kind, but the entry stays.
    const auto table = ReadSyntaxText("# comment|a|b|c|d\r\n"
                                      "command|NEW: SIMP|m m m|Agents|same|Makes | one\r\n"
                                      "command|help||cat|the help\r\n"
                                      "Command|odd||cat||\n"
                                      "command|short|i|cat\n"
                                      "command|empty|i|cat|\n"
                                      "command|||cat|no name");
    ASSERT_TRUE(table);
    const CAOSCommandInfo* simp = table->FindCommand("new: simp");
    ASSERT_TRUE(simp);
    EXPECT_EQ(simp->paramTypes, "mmm");
    EXPECT_EQ(simp->category, "Agents");
    EXPECT_EQ(simp->tickBehavior, "same");
    EXPECT_EQ(simp->description, "Makes | one");
    EXPECT_EQ(table->FindCommand("help")->description, "the help");
    EXPECT_EQ(table->FindCommand("help")->tickBehavior, "");
    ASSERT_TRUE(table->FindCommand("odd"));
    EXPECT_EQ(table->GetTokenType("odd"), CAOSTokenType::Unknown);
    EXPECT_FALSE(table->FindCommand("short"));
    EXPECT_FALSE(table->FindCommand("empty"));
    EXPECT_EQ(table->FindCommand("scrp")->paramTypes, "iiii") << "the words that frame a script are always there";
    // Three entries come from the text: "new: simp", "help" and "odd". The other four are the
    // built-in words that frame a script.
    EXPECT_EQ(table->AllNames().size(), 3U + 4U);
}

TEST(SyntaxReader, ReadsEngineTables)
{
    const auto table = ReadArchive(Pack(SampleBody()));
    ASSERT_TRUE(table);
    EXPECT_EQ(table->GetTokenType("setv"), CAOSTokenType::Command);
    EXPECT_EQ(table->GetTokenType("doif"), CAOSTokenType::Flow);
    EXPECT_EQ(table->GetTokenType("new:"), CAOSTokenType::Prefix);
    EXPECT_EQ(table->GetTokenType("va00"), CAOSTokenType::Variable);
    EXPECT_EQ(table->GetTokenType("targ"), CAOSTokenType::ObjRef);
    // "and" isn't in the tables of the sample; the reader knows the operators by itself.
    EXPECT_EQ(table->GetTokenType("and"), CAOSTokenType::Operator);
    EXPECT_EQ(table->FindCommand("subr")->paramTypes, "#");
    EXPECT_FALSE(table->FindCommand("two words"));

    const CAOSCommandInfo* simp = table->FindCommand("new: simp");
    ASSERT_TRUE(simp);
    // The '-' at the front of "-iii" is dropped.
    EXPECT_EQ(simp->paramTypes, "iii");
    EXPECT_EQ(simp->paramText, "readable");
    EXPECT_EQ(simp->description, "h\xC3\xA9lp");
    EXPECT_EQ(simp->type, CAOSTokenType::Command);
    EXPECT_EQ(table->FindCommand("new:")->category, "\xC3\x89tats");

    EXPECT_FALSE(table->FindValueInfo("name")->stringValued);
    EXPECT_TRUE(table->FindStringValueInfo("name")->stringValued);
    EXPECT_EQ(table->FindCommand("vtos")->category, "");
    EXPECT_TRUE(table->FindClassifierCommand("scrp"));
}

TEST(SyntaxReader, MarksWordsOfTheCommunityEdition)
{
    const std::string file = Pack(SampleBody());
    // The line about "doif" after '#' is a comment, "cmd c" has the wrong letter and "DOIF" the
    // wrong case, so "doif" stays unmarked. Unknown and empty lines are skipped.
    const auto first = ReadArchive(file, "version 1\r\n# cmd C doif\ncmd C setv\r\ncmd c doif\ncmd C DOIF\ncmd V vtos\n"
                                         "cmd C new: simp\nsyn listliteral\nwhat ever\n\n");
    ASSERT_TRUE(first);
    EXPECT_EQ(first->CeVersion(), 1);
    EXPECT_TRUE(first->IsCeSyntax("listliteral"));
    EXPECT_TRUE(first->FindCommand("setv")->ceOnly);
    EXPECT_TRUE(first->FindCommand("new: simp")->ceOnly);
    EXPECT_TRUE(first->FindCommand("vtos")->ceOnly);
    EXPECT_FALSE(first->FindCommand("doif")->ceOnly);

    // In version 2 a value that gives text needs the letter S; V marked it in version 1.
    EXPECT_FALSE(ReadArchive(file, "version 2\ncmd V vtos")->FindCommand("vtos")->ceOnly);
    EXPECT_TRUE(ReadArchive(file, "version 2\ncmd S vtos")->FindCommand("vtos")->ceOnly);
    EXPECT_EQ(ReadArchive(file, "version x")->CeVersion(), 0);
}

TEST(SyntaxReader, RefusesDamagedEngineTables)
{
    EXPECT_FALSE(ReadArchive(kHeader));
    EXPECT_FALSE(ReadArchive(kHeader + "no stream"));
    EXPECT_FALSE(ReadArchive(Pack(Body(5, 1).Number(0).Bytes())));
    EXPECT_FALSE(ReadArchive(Pack(Body(6, 0).Bytes())));
    EXPECT_FALSE(ReadArchive(Pack(Body(6, 201).Bytes())));
    EXPECT_FALSE(ReadArchive(Pack(Body(6, 1).Number(0).Bytes()))) << "no word at all";
    // The 200 bytes end inside the third word. The two complete words before it don't save the
    // file.
    EXPECT_FALSE(ReadArchive(Pack(SampleBody().substr(0, 200))));
    const std::string file = Pack(SampleBody());
    // Here the zlib stream itself lacks its end, including the checksum in its last four bytes.
    EXPECT_FALSE(ReadArchive(file.substr(0, file.size() - 8)));
    // 65 MiB of zeros pack into a small file, so the limit has to apply to the unpacked size.
    EXPECT_FALSE(ReadArchive(Pack(std::string(65U << 20, '\0')))) << "more than any table holds";

    // A table that claims too many words ends the reading, and what was read counts.
    const auto table = ReadArchive(Pack(Body(6, 3).Number(1).Word("setv", "vd").Number(6000).Bytes()));
    ASSERT_TRUE(table);
    EXPECT_TRUE(table->FindCommand("setv"));
}

TEST(SyntaxReader, ReadsAnyBytes)
{
    // Damages the body before packing, so that the changes get past zlib to the table reader; the
    // same bytes also serve as the marking text. The next call damages the packed file instead.
    // Nothing is expected of the results: the reading just has to end without a crash.
    ReadMutations({SampleBody()}, [](std::string_view body) { ReadArchive(Pack(std::string(body)), body); });
    ReadMutations({Pack(SampleBody())}, [](std::string_view file) { ReadArchive(std::string(file)); });
    ReadMutations({"prefix|new:||a||b\ncommand|new: simp|iii|c|same|d\nversion 3\ncmd C new: simp\n"},
                  [](std::string_view text) { ReadSyntaxText(text); });
}

TEST(SyntaxReader, TellsArchivesFromText)
{
    const TemporaryFolder folder;
    const std::filesystem::path path = folder.Path() / "caos.syntax";
    folder.Write("caos.syntax", Pack(SampleBody()));
    folder.Write("caos.ce", "cmd C setv\n");
    CAOSSyntax syntax;
    ASSERT_TRUE(syntax.Load(path));
    // Load has found caos.ce beside the archive by itself.
    EXPECT_TRUE(syntax.FindCommand("setv")->ceOnly);

    // With its last byte replaced by a line break, the header is a text line without fields, and
    // the next line is read as an entry.
    folder.Write("caos.syntax", kHeader.substr(0, kHeader.size() - 1) + "\ncommand|only|||text\n");
    ASSERT_TRUE(syntax.Load(path));
    EXPECT_TRUE(syntax.FindCommand("only"));
    // Loading again replaces the old table instead of adding to it.
    EXPECT_FALSE(syntax.FindCommand("setv"));
}

} // namespace
