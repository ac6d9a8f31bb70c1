#include "caos/CAOSGuideGenerator.h"

#include <gmock/gmock.h>

#include <regex>
#include <set>

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

/// All that the first group of the pattern matches, in the order of the page.
std::vector<std::string> FindAll(const std::string& page, const char* pattern)
{
    const std::regex expression(pattern);
    std::vector<std::string> found;
    for (std::sregex_iterator match(page.begin(), page.end(), expression), end; match != end; ++match)
        found.push_back((*match)[1]);
    return found;
}

std::vector<std::string> Links(const std::string& page)
{
    return FindAll(page, "href=\"#([^\"]*)\"");
}

std::vector<std::string> Anchors(const std::string& page)
{
    return FindAll(page, "<a name=\"([^\"]*)\"");
}

CAOSCommandInfo Word(const char* name, CAOSTokenType type, const char* params, const char* category,
                     const char* description)
{
    CAOSCommandInfo info;
    info.name = name;
    info.type = type;
    info.paramTypes = params;
    info.category = category;
    info.description = description;
    return info;
}

/// "anim", "attr" and "new: simp" are in the reference, "=" and "bump" only in the command table.
class CAOSGuideTest : public testing::Test
{
protected:
    CAOSGuideTest()
    {
        syntax.AddEntry(Word("anim", CAOSTokenType::Command, "b", "motion/sound", ""));
        syntax.AddEntry(Word("attr", CAOSTokenType::RValue, "", "Variables", ""));
        syntax.AddEntry(Word("new: simp", CAOSTokenType::Command, "ii", "agents", ""));
        syntax.AddEntry(Word("=", CAOSTokenType::Operator, "", "", "Equal."));
        syntax.AddEntry(Word("bump", CAOSTokenType::Command, "iis", "agents", ""));
        reference.LoadText("[anim]\nsyntax: ANIM <poses>\nShows \xC3\xBC & a < b.\nSee @#ATTR@, @#none@.\n"
                           "[attr]\nWhat it can do.\n"
                           "[new: simp]\nsyntax: NEW: SIMP family\n",
                           syntax);
    }

    CAOSSyntax syntax;
    CAOSReference reference;
    ValueDecodeInfo values;
};

} // namespace

TEST_F(CAOSGuideTest, ListsAllCommandsByName)
{
    const std::string page = CAOSGuideGenerator::GenerateAlphabetical(reference, syntax, values, GameVersion::Unknown);
    EXPECT_THAT(page, StartsWith("<html><head>\n<style type=\"text/css\"><!--\nbody {"));
    EXPECT_THAT(page, HasSubstr("--></style>\n<title>CAOS Documentation - Unknown</title></head>\n"
                                "<body><h1>CAOS Documentation - Unknown</h1>\n"
                                "<a href=\"#A\">A</a> <a href=\"#B\">B</a> <a href=\"#N\">N</a> <p>\n"));
    EXPECT_THAT(page, EndsWith("<p>5 documented commands\n</body></html>\n"));
    EXPECT_THAT(Anchors(page), ElementsAre("=", "anim", "A", "attr", "bump", "B", "new: simp", "N"));
}

TEST_F(CAOSGuideTest, ShowsWhatIsKnownOfACommand)
{
    const std::string page = CAOSGuideGenerator::GenerateCategorical(reference, syntax, values, GameVersion::Unknown);
    const char* const entries[] = {
        // A name for each parameter.
        "<p><table align=center border=1 cellpadding=3 cellspacing=0 width=\"99%\"><tr><td class=\"command\">\n"
        "<a name=\"anim\">\n<span class=\"command\">ANIM</span>\n<span class=\"vartype\">(command)</span> "
        "<span class=\"varname\">&lt;poses&gt;</span> <span class=\"vartype\">(byte-string)</span> </td></tr>\n"
        "<tr><td class=\"description\">Shows \xC3\xBC &amp; a &lt; b.<br>"
        "See <a href=\"#attr\">ATTR</a>, none.</td></tr></table>\n",
        // Too few names, and no description.
        "<span class=\"command\">NEW: SIMP</span>\n<span class=\"vartype\">(command)</span> "
        "<span class=\"vartype\">(integer)</span> <span class=\"vartype\">(integer)</span> </td></tr>\n"
        "<tr><td class=\"description\">(No description available)<",
        // No syntax line.
        "<a name=\"attr\">\n<span class=\"command\">attr</span></td></tr>\n",
        // Only in the command table.
        "<span class=\"command\">=</span>\n<span class=\"vartype\">(operator)</span> </td></tr>\n"
        "<tr><td class=\"description\">Equal.<",
    };
    for (const char* entry : entries)
        EXPECT_THAT(page, HasSubstr(entry));
}

TEST_F(CAOSGuideTest, SortsCommandsByCategory)
{
    const std::string page = CAOSGuideGenerator::GenerateCategorical(reference, syntax, values, GameVersion::Unknown);
    EXPECT_THAT(page, HasSubstr("</h1>\n<a href=\"#Variables\">Variables</a> <a href=\"#agents\">Agents</a> "
                                "<a href=\"#motion/sound\">Motion/Sound</a> <a href=\"#other\">Other</a> <p>\n"));
    EXPECT_THAT(Anchors(page),
                ElementsAre("Variables", "attr", "agents", "bump", "new: simp", "motion/sound", "anim", "other", "="));
}

TEST_F(CAOSGuideTest, ShowsTheTablesOfTheGame)
{
    values.chemicals = {{10, "Fear"}, {9, "<Pain>"}};
    const std::string page =
        CAOSGuideGenerator::GenerateAlphabetical(reference, syntax, values, GameVersion::Creatures2);
    EXPECT_THAT(page, HasSubstr("<h2><a name=\"Chemicals\">Chemicals</a></h2></div>\n"
                                "<table align=center border=1 cellpadding=3 cellspacing=0 width=\"60%\">\n"
                                "<tr><th>Index</th><th>Name</th></tr>\n"
                                "<tr><td class=\"description\">9</td><td class=\"description\">&lt;Pain&gt;</td></tr>\n"
                                "<tr><td class=\"description\">10</td><td class=\"description\">Fear</td></tr>\n"
                                "</table>\n"));
    EXPECT_THAT(page, HasSubstr("<tr><th>Value</th><th>Name</th><th>Description</th></tr>\n"));
    EXPECT_THAT(page, HasSubstr("<tr><th>Value</th><th>Name</th></tr>\n"));
    EXPECT_THAT(page, Not(HasSubstr("<a name=\"Drives\">"))) << "a table without rows";
}

TEST(CAOSGuide, AllItsLinksLeadToOnePlace)
{
    for (const GameVersion game : {GameVersion::Creatures1, GameVersion::Creatures2}) {
        const std::filesystem::path data = std::filesystem::path(VELK_SOURCE_DIR "/data") / GameFolderName(game);
        CAOSSyntax syntax;
        ASSERT_TRUE(syntax.Load(data / "caos.syntax"));
        CAOSReference reference;
        reference.Load(data / "caos.reference", syntax);
        ValueDecodeInfo values;
        values.Load(game, [&](const std::string& name) { return data / name; });
        for (const auto generate : {CAOSGuideGenerator::GenerateAlphabetical, CAOSGuideGenerator::GenerateCategorical})
        {
            const std::string page = generate(reference, syntax, values, game);
            std::multiset<std::string> anchors;
            for (const std::string& anchor : Anchors(page))
                anchors.insert(anchor);
            EXPECT_GT(anchors.size(), 200u);
            for (const std::string& link : Links(page))
                EXPECT_EQ(anchors.count(link), 1u) << GameFolderName(game) << " " << link;
        }
    }
}
