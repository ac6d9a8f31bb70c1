#include "core/FileUtil.h"
#include "formats/AgentIO.h"
#include "formats/CobIO.h"
#include "formats/ContainerFile.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(DocumentFile, AHugeFileOfAnotherKindIsRefusedForItsFirstBytes)
{
    const TemporaryFolder folder;
    const std::filesystem::path film = folder.Write("film.agent", "\x1A\x45\xDF\xA3 a film");
    std::filesystem::resize_file(film, std::uint64_t(1) << 40); // far more than fits into memory
    const wxString path = FileUtil::FromNativePath(film);

    wxString error;
    AgentDocument agent;
    EXPECT_FALSE(AgentIO::Load(path, agent, error));
    EXPECT_EQ(error, "Not a valid PRAY file (missing 'PRAY' magic)");
    CobDocument object;
    EXPECT_FALSE(CobIO::LoadCob(path, object, error));
    EXPECT_EQ(error, "Unexpected C1 COB version: 17690");
    ContainerFile container;
    EXPECT_FALSE(container.Open(path));
    EXPECT_EQ(container.error, "Unexpected COB1 version: 17690");
}

} // namespace
