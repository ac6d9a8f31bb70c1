#include "caos/RemoveScriptCheck.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> Warnings(std::string_view text)
{
    std::vector<std::string> lines;
    for (const ValidationError& warning : CheckRemoveScript(text))
        lines.push_back(std::to_string(warning.line) + ":" + std::to_string(warning.column) + " " + warning.message);
    return lines;
}

TEST(RemoveScriptCheck, ComparesWhatIsInstalledWithWhatIsRemoved)
{
    EXPECT_THAT(Warnings("scrp 2 3 4 9\nendm\nSCRP 2 3 4 10\nendm\n* scrx 2 3 4 10\nRSCR\n  scrx 2 3 4 9\n"
                         "\tScrx 1 2 3 4\n"),
                ElementsAre("6:1 Removal section is missing scrx 2 3 4 10",
                            "8:2 scrx 1 2 3 4 does not match any event script in this file"));
}

TEST(RemoveScriptCheck, LooksAtRemoveScriptsOnly)
{
    for (const char* script : {
             "scrp 2 3 4 9\nendm",       // nothing is removed at all
             "scrx 1 2 3 4\nrscr",       // the install script cleans up
             "rscr\nendm\nscrx 1 2 3 4", // as does what follows
             "rscr\niscr\nscrx 1 2 3 4",
             "scrp 2 3 4 9 inst endm rscr scrx 2 3 4 9",             // on one line
             "rscr\nscrp 1 2 x 4\nscrx 5 6 7 8\nendm\nscrp 5 6 7 8", // a broken header opens no script
             "rscr\nscrx va00 2 3 4",
             "scrp 2 3 4 9\nendm\nrscr\nouts \"a\nscrx 2 3 4 9", // a missing quote hides nothing
         })
        EXPECT_THAT(Warnings(script), IsEmpty()) << script;
}

} // namespace
