#include "cobeditor/RequiredFileSearch.h"

#include "connection/GameConnection.h"
#include "core/FileUtil.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(RequiredFileSearch, LooksInTheDocumentAndThenAroundItsFile)
{
    const TemporaryFolder folder;
    for (const char* name : {"secret.s16", "game/Images/over.s16", "game/Objects/beside.s16", "game/Objects/ding.wav",
                             "game/Objects/Sounds/ding.wav", "game/Objects/toys.s16"})
        folder.Write(name, name);
    CobDocument document;
    document.embeddedFiles = {{0, 0, "TOYS.s16", {'i', 'n'}}};

    const GameConnection game;
    const wxString path = FileUtil::FromNativePath(folder.Path() / "game/Objects/a.cob");
    const auto find = [&](const std::string& name, const wxString& documentPath) {
        const std::optional<FoundFile> found = FindRequiredFile(document, {0, name}, documentPath, game);
        return found ? std::string(found->data.begin(), found->data.end()) : "nothing";
    };
    const std::pair<std::string, std::string> cases[] = {
        {"Images\\toys.S16", "in"},
        {"beside.s16", "game/Objects/beside.s16"},
        {"over.s16", "game/Images/over.s16"},
        {"ding.wav", "game/Objects/ding.wav"},
        {"Sounds/ding.wav", "game/Objects/Sounds/ding.wav"},
        {"../../secret.s16", "nothing"},
        {(folder.Path() / "secret.s16").string(), "nothing"},
        {"Images", "nothing"},
        {"", "nothing"},
    };
    for (const auto& [name, content] : cases)
        EXPECT_EQ(find(name, path), content) << name;
    EXPECT_EQ(find("beside.s16", wxString()), "nothing");
}
