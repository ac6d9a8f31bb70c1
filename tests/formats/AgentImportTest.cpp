/*
 * Checks how script text and files are brought into an agent document. A script file is split into
 * an install and a removal part, such parts are added to the agent at a block index, and an added
 * file is entered in the dependencies of the agents. The last two tests change one document step
 * by step, so later expectations rest on the calls before them.
 */
#include "formats/AgentImport.h"

#include "formats/AgentEdit.h"

#include <gtest/gtest.h>

TEST(AgentImport, CutsAScriptFileAtItsRemovalHeader)
{
    // The header counts in capitals, indented or followed by a comma, but not inside a longer
    // word, a remark or a string. Remarks just before it move to the removal part: "* goes" leaves
    // the install text and stands before "kill targ".
    const struct
    {
        const char* file;
        const char* install;
        const char* removal;
    } cases[] = {
        {"new: simp\nendm\n\n", "new: simp\nendm", ""},
        {"scrp 1 2 3 4\nendm\n\n* goes\n\nrscr\n\nkill targ\n* done\n", "scrp 1 2 3 4\nendm",
         "* goes\n\n\nkill targ\n* done"},
        {"stop\n\tRSCR, away\nkill targ", "stop", "kill targ"},
        {"* only a remark\nrscr\nkill targ", "", "* only a remark\nkill targ"},
        {"rscrx 1\n* rscr\nouts \"rscr\"", "rscrx 1\n* rscr\nouts \"rscr\"", ""},
        {"rscr\n \n", "", ""},
        {"", "", ""},
    };
    for (const auto& [file, install, removal] : cases) {
        const ScriptParts parts = SplitCosIntoInstallAndRemoval(file);
        EXPECT_EQ(parts.install, install) << file;
        EXPECT_EQ(parts.removal, removal) << file;
    }
}

TEST(AgentImport, AddsToTheRemoveScriptThatIsThere)
{
    AgentDocument document;
    document.blocks = {NewAgentBlock(AgentBlockKind::Dsag)};
    AgentBlock& agent = document.blocks[0];
    // Empty parts add nothing, and neither does index 1, which is past the only block.
    EXPECT_FALSE(AddScriptParts(document, 0, {}));
    EXPECT_FALSE(AddScriptParts(document, 1, {"stop", ""}));

    agent.removeScript = "kill ownr";
    EXPECT_EQ(AddScriptParts(document, 0, {"", "kill targ"}), (AgentScriptId{0, AgentScriptId::Remove, 0}));
    EXPECT_EQ(agent.removeScript, "kill ownr\nkill targ\n");
    // With both parts given, the id of the install script is returned, not that of the remove
    // script. Install scripts count from 1 here, while the remove script has number 0.
    EXPECT_EQ(AddScriptParts(document, 0, {"stop", "loop"}), (AgentScriptId{0, AgentScriptId::Install, 1}));
    EXPECT_EQ(agent.installScripts, std::vector<std::string>{"stop\n"});
    EXPECT_EQ(agent.removeScript, "kill ownr\nkill targ\nloop\n");
}

TEST(AgentImport, NamesAFileInTheDependenciesOfAllAgents)
{
    AgentDocument document;
    document.blocks = {NewAgentBlock(AgentBlockKind::Dsag), NewAgentBlock(AgentBlockKind::Eggs)};
    // Two entries that differ only in case and category must both survive, so the new file counts
    // as already listed in this agent.
    document.blocks[0].dependencies = {{"A.WAV", 1}, {"a.wav", 7}};

    EXPECT_EQ(AddFile(document, "a.wav", {1}), 0);
    EXPECT_EQ(document.blocks[0].dependencies.size(), 2u) << "it keeps what it has, also the category";
    ASSERT_EQ(document.blocks[1].dependencies.size(), 1u);
    EXPECT_EQ(document.blocks[1].dependencies[0].category, 1u);
    EXPECT_FALSE(FileChunkHasMissingDeps(document, 0));

    document.blocks[1].dependencies.clear();
    EXPECT_TRUE(FileChunkHasMissingDeps(document, 0));
    // The result tells whether a dependency was added, so the second call gives false.
    EXPECT_TRUE(LinkFileChunkToDependencies(document, 0));
    EXPECT_FALSE(LinkFileChunkToDependencies(document, 0));
    // A file without a name can't be missing from a list, and index 1 is past the only file.
    document.files[0].name.clear();
    EXPECT_FALSE(FileChunkHasMissingDeps(document, 0));
    EXPECT_FALSE(FileChunkHasMissingDeps(document, 1));
}
