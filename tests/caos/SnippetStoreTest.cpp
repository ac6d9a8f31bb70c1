/*
 * Runs a SnippetStore on a temporary folder and compares its lists with the bytes on disk.
 * Snippets and substitutions have a folder of their own, with common.txt for all games and a file
 * such as cv.txt for one game. A test writes raw files, has SetGame read them, then saves or
 * deletes entries and looks at both sides. The fixture's folder, store and error text are shared
 * by the steps of a test.
 */
#include "caos/SnippetStore.h"

#include "core/FileUtil.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <clocale>
#include <string>

namespace {

class SnippetStoreTest : public testing::Test
{
protected:
    // The folder is still empty here, so a test that writes files itself calls SetGame again, with
    // the same game, to have them read.
    SnippetStoreTest() { store.SetGame(GameVersion::CreaturesVillage); }

    /// The entries as "name=text", with a star for those of all games.
    static std::string Describe(const std::vector<SnippetEntry>& entries)
    {
        std::string result;
        for (const SnippetEntry& entry : entries)
            result += entry.name + (entry.allGames ? "*=" : "=") + entry.text + ';';
        return result;
    }

    // Must stay above store, whose initializer uses its path: members are built in the order of
    // declaration.
    TemporaryFolder folder;
    // The listed names are taken by built-in commands; a snippet called "Help" is refused too, so
    // case doesn't matter.
    SnippetStore store{FileUtil::FromNativePath(folder.Path()), {"help", "snip"}};
    wxString error;
};

TEST_F(SnippetStoreTest, ReadsBothFilesOfAGame)
{
    // The indented '#' line is still a comment, and "name" without a text gives no entry. "hi 2"
    // replaces the earlier "Hi", and "old 1" gives way to "OLD 3" of the game's own file.
    folder.Write("snippets/common.txt", "# a comment\n  # b c\nname\nHi\touts \"hi\" \r\nold 1\nhi 2\n");
    folder.Write("snippets/cv.txt", "OLD 3");
    folder.Write("snippets/c3.txt", "other 4");
    // The byte order mark must not become part of the name "pos".
    folder.Write("substitutions/cv.txt", "\xEF\xBB\xBFpos posx");
    store.SetGame(GameVersion::CreaturesVillage);
    EXPECT_EQ(Describe(store.Snippets()), "hi*=2;OLD=3;");
    EXPECT_EQ(Describe(store.Substitutions()), "pos=posx;");
}

TEST_F(SnippetStoreTest, ChangesOnlyItsOwnLines)
{
    std::setlocale(LC_CTYPE, "C.UTF-8"); // As in any desktop program; it knows the case of all letters.
    // Mixes both line ends, gives two names twice in different ways and leaves the last line open.
    folder.Write("snippets/cv.txt", "# mine\r\n\r\nÄpfel 1\r\nb 2\r\nb\näpfel 3\nc 4");
    store.SetGame(GameVersion::CreaturesVillage);
    ASSERT_TRUE(store.SaveSnippet("äPFEL", "5 6", false, error)) << error;
    ASSERT_TRUE(store.DeleteSnippet("B", error)) << error;
    ASSERT_TRUE(store.SaveSnippet("d", "7", false, error)) << error;
    // The new text takes the place of the first "Äpfel" line and keeps its "\r\n"; the second one
    // goes. Both lines of "b" go, even the one without a text. "c 4" gets a line end before "d 7"
    // is added.
    EXPECT_EQ(folder.Read("snippets/cv.txt"), "# mine\r\n\r\näPFEL 5 6\r\nc 4\nd 7\n");
    EXPECT_EQ(Describe(store.Snippets()), "äPFEL=5 6;c=4;d=7;");

    // Nothing to delete gives false without a message, unlike a failed write.
    EXPECT_FALSE(store.DeleteSnippet("b", error));
    EXPECT_EQ(error, "");
}

TEST_F(SnippetStoreTest, ALineInAnotherEncodingSpoilsNoOther)
{
    for (const char* mark : {"", "\xEF\xBB\xBF"}) {
        // A lone \xE9 is no valid UTF-8, so that line is taken as Latin letters, while its
        // neighbours keep their UTF-8 reading. Saving writes the whole file as UTF-8 and drops the
        // mark.
        folder.Write("snippets/cv.txt", mark + std::string("# schön\na outs \"é\"\r\nb outs \"\xE9\"\nc 1"));
        store.SetGame(GameVersion::CreaturesVillage);
        ASSERT_TRUE(store.SaveSnippet("c", "2", false, error)) << error;
        EXPECT_EQ(folder.Read("snippets/cv.txt"), "# schön\na outs \"é\"\r\nb outs \"é\"\nc 2");
        EXPECT_EQ(Describe(store.Snippets()), "a=outs \"é\";b=outs \"é\";c=2;");
    }
}

TEST_F(SnippetStoreTest, MovesBetweenGames)
{
    ASSERT_TRUE(store.SaveSubstitution("a", "1", true, error));
    ASSERT_TRUE(store.SaveSubstitution("a", "2", false, error));
    // Saving for one game takes the entry out of the common file, which stays behind empty.
    EXPECT_EQ(folder.Read("substitutions/common.txt"), "");
    EXPECT_EQ(folder.Read("substitutions/cv.txt"), "a 2\n");
    EXPECT_EQ(Describe(store.Substitutions()), "a=2;");
}

TEST_F(SnippetStoreTest, KeepsWhatItCannotWrite)
{
    ASSERT_TRUE(store.SaveSnippet("a", "1", false, error));
    ASSERT_TRUE(store.SaveSnippet("b", "1", true, error));
    // A folder in the place of the file.
    const std::filesystem::path own = folder.Path() / "snippets/cv.txt";
    std::filesystem::remove(own);
    std::filesystem::create_directory(own);

    const wxString reason = "Could not write " + FileUtil::FromNativePath(own);
    EXPECT_FALSE(store.DeleteSnippet("a", error));
    EXPECT_EQ(error, reason);
    // Cleared so that the next comparison proves the second call set the message itself.
    error.clear();
    // "b" would move from the common file to the game's own. As the own file can't be written, the
    // common one must still hold "b", or the entry would be lost.
    EXPECT_FALSE(store.SaveSnippet("b", "2", false, error));
    EXPECT_EQ(error, reason);
    EXPECT_EQ(Describe(store.Snippets()), "a=1;b*=1;");
    EXPECT_EQ(folder.Read("snippets/common.txt"), "b 1\n");
}

TEST_F(SnippetStoreTest, RefusesNamesAndTextsThatWouldNotWork)
{
    struct Case
    {
        std::string name;
        std::string text;
        std::string error;
    };
    // A text of spaces counts as empty, and a lone '\r' counts as a line break.
    const Case snippets[] = {
        {"", "1", "The name cannot be empty."},
        {"a\tb", "1", "The name cannot contain spaces."},
        {"a%/", "1", "The name cannot contain '%' -- the command line uses it as a marker."},
        {"#a", "1", "The name cannot begin with '#' -- the snippet file uses it as a marker."},
        {"Help", "1", "/Help is a built-in command. Choose another name."},
        {"a", " ", "The snippet body cannot be empty."},
        {"a", "1\r2", "Put the snippet on one line before saving."},
    };
    for (const Case& c : snippets) {
        EXPECT_FALSE(store.SaveSnippet(c.name, c.text, false, error)) << c.name;
        EXPECT_EQ(error, c.error);
    }
    const Case substitutions[] = {
        {std::string(65, 'a'), "1", "The name cannot be longer than 64 characters."},
        {"a-b", "1", "The name can only contain letters, digits, and '_'."},
        {"a", "", "The replacement text cannot be empty."},
        {"a", "1\n2", "The replacement text must be a single line."},
    };
    for (const Case& c : substitutions) {
        EXPECT_FALSE(store.SaveSubstitution(c.name, c.text, false, error)) << c.name;
        EXPECT_EQ(error, c.error);
    }
    // 64 characters are the longest name allowed; the case above fails with 65.
    EXPECT_TRUE(store.SaveSubstitution(std::string(64, 'a'), "1", false, error));
    EXPECT_TRUE(store.Snippets().empty());
}

TEST_F(SnippetStoreTest, TheLongestSubstitutionMatches)
{
    for (const char* name : {"ab", "ABC", "abx"})
        ASSERT_TRUE(store.SaveSubstitution(name, "1", false, error));
    // A value that no match gives, to show that the call sets it.
    std::size_t length = 9;
    // Both "ab" and "ABC" fit the start of "abcd+", whatever the case, and the longer one wins
    // with length 3; "abx" fails at its third letter.
    const SnippetEntry* found = store.MatchSubstitution("abcd+", length);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->name, "ABC");
    EXPECT_EQ(length, 3u);
    // A match has to begin at the first character, so the '-' rules out "ab", and the length
    // becomes 0.
    EXPECT_FALSE(store.MatchSubstitution("-ab", length));
    EXPECT_EQ(length, 0u);
}

} // namespace
