#include "agenteditor/AgentEditing.h"

#include "agenteditor/AgentEditorPanel.h"
#include "ui/CommandIds.h"

namespace {

constexpr std::string_view kExtensions[] = {"agent", "agents", "ceagent", "seamonkeys", "pray"};

} // namespace

const DocumentKind kAgentDocuments = {
    .word = "agent",
    .extensions = kExtensions,
    .make = [](wxWindow* parent, IAppFrame& frame, int number) -> DocumentPanel* {
        return new AgentEditorPanel(parent, frame, number);
    },
    .recovery = RecoveryNames{.prefix = "agent_", .title = "Recover Unsaved Agent"},
};

AgentEditing::AgentEditing(IAppFrame& frame)
{
    frame.GetParts().documentKinds.push_back(&kAgentDocuments);
    frame.GetCommands().Add(ID_FileNewAgent, [&frame] {
        frame.AddDocument(frame.MakeDocument(kAgentDocuments), true);
        if (!IsNewerGame(frame.GetGameVersion()))
            frame.OnGameChanged(GameVersion::Creatures3);
    });
}
