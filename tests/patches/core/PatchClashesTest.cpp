#include "patches/core/PatchFolder.h"

#include <gmock/gmock.h>

using namespace PatchFolder;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

constexpr char kEdit[] = "edit 2 13 1 9\n- a 1\n+ a 2\n";

std::vector<std::string> Find(std::string_view name, const std::vector<FolderFile>& files,
                              const PatchStatus::GameScripts& scripts = {})
{
    std::vector<std::string> clashes;
    for (const wxString& clash : FindClashes(name, WorldPatch::ParsePatch(kEdit), scripts, files))
        clashes.push_back(clash.utf8_string());
    return clashes;
}

} // namespace

TEST(PatchFolder, NumbersANewFileBehindTheOthers)
{
    const auto next = [](const std::vector<const char*>& names) {
        std::vector<FolderFile> files;
        for (const char* name : names)
            files.push_back({name, {}});
        return NextNumber(files);
    };
    EXPECT_EQ(next({}), "01");
    EXPECT_EQ(next({"01_a.patch", "002_b.cos", "c.patch"}), "003");
    EXPECT_EQ(next({"9_x.patch"}), "10");
    EXPECT_EQ(next({"99_x.patch", "1234567890123456789_y.patch"}), "100");
}

TEST(PatchFolder, NamesTheFilesThatClashWithAPatch)
{
    EXPECT_THAT(Find("05_fix.patch", {{"5_other.patch", ""}, {"05_FIX.patch", kEdit}, {"6_x.patch", ""}}),
                ElementsAre("5_other.patch already starts with 05."));

    const std::string later = "10_later.patch runs after this patch and also changes script 2 13 1 9.";
    EXPECT_THAT(Find("05_fix.patch", {{"10_later.patch", kEdit}}), ElementsAre(StartsWith(later)));
    EXPECT_THAT(Find("11_fix.patch", {{"10_later.patch", kEdit}}), IsEmpty());
    EXPECT_THAT(Find("fix.patch", {{"later.cos", "scrx 2 13 1 9\n"}}), ElementsAre(StartsWith("later.cos runs after")));
}

TEST(PatchFolder, NoticesThatTheGameAlreadyHasALaterChange)
{
    const PatchStatus::GameScripts scripts = {{"2 13 1 9", "a 2,endm"}};
    const std::string later = "The game's script 2 13 1 9 already has the change from ";
    EXPECT_THAT(Find("05_fix.patch", {{"10_later.patch", kEdit}}, scripts),
                ElementsAre(StartsWith("10_later.patch runs"), StartsWith(later + "10_later.patch")));
    EXPECT_THAT(Find("05_fix.patch", {{"10.cos", "scrp 2 13 1 9\na 2\nendm\n"}}, scripts),
                ElementsAre(StartsWith("10.cos runs"), StartsWith(later + "10.cos")));
    EXPECT_EQ(Find("05_fix.patch", {{"10.cos", "scrp 2 13 1 9\na 3\nendm\n"}}, scripts).size(), 1u);
}
