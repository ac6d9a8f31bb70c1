#include "app/Capabilities.h"

#include "agenteditor/AgentEditing.h"
#include "cobeditor/CobEditing.h"
#include "commandline/CommandLine.h"
#include "editor/ScriptEditing.h"
#include "live/LiveViews.h"
#include "patches/Comparing.h"
#include "patches/PatchEditing.h"
#include "scriptorium/Scriptorium.h"
#include "scriptorium/ScriptoriumFiles.h"
#include "scriptorium/SearchCommands.h"
#include "shaders/ShaderEditing.h"
#include "tools/Calculators.h"
#include "tools/CommandGuides.h"
#include "tools/References.h"
#include "ui/OutputPanel.h"

namespace {

template<typename... Kinds>
std::vector<std::unique_ptr<Capability>> Make(IAppFrame& frame)
{
    std::vector<std::unique_ptr<Capability>> capabilities;
    (capabilities.push_back(std::make_unique<Kinds>(frame)), ...);
    return capabilities;
}

} // namespace

std::vector<std::unique_ptr<Capability>> AddCapabilities(IAppFrame& frame)
{
    // Panes are docked in this order. Documents are saved and closed in it, kind by kind.
    return Make<Scriptorium, ScriptoriumFiles, ScriptEditing, CobEditing, AgentEditing, ShaderEditing, PatchEditing,
                OutputPanes, LiveViews, CommandLine, SearchCommands, Comparing, References, CommandGuides, Calculators>(
        frame);
}
