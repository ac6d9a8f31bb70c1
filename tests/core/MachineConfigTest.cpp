#include "core/MachineConfig.h"

#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Pair;

TEST(MachineConfig, ReadsQuotedKeysAndTheirValues)
{
    const MachineConfig config = ParseMachineConfig("comment\n"
                                                    "\"Game Name\" \"Docking Station\"  x\r\n"
                                                    "old \"Main Directory\"\t C:\\Games Folder\\ \t\r\n"
                                                    "\"Twice\" 1\n\"Twice\" 2\n"
                                                    "\"Only a key\"\n\"open\n\"Cut\" \"short");
    EXPECT_THAT(config, ElementsAre(Pair("Cut", "short"), Pair("Game Name", "Docking Station"),
                                    Pair("Main Directory", "C:\\Games Folder\\"), Pair("Twice", "2")));
}

TEST(MachineConfig, ReadsNoFileThatIsFarTooLarge)
{
    const TemporaryFolder folder;
    const std::string line = "\"Game Name\" x\n";
    const auto config = ReadMachineConfigFile(folder.Write("machine.cfg", line));
    ASSERT_TRUE(config);
    EXPECT_THAT(*config, ElementsAre(Pair("Game Name", "x")));
    EXPECT_FALSE(ReadMachineConfigFile(folder.Write("machine.cfg", line + std::string(2 << 20, ' '))));
    EXPECT_FALSE(ReadMachineConfigFile(folder.Path() / "missing"));
}
