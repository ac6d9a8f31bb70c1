#include "editor/ScriptEditing.h"

#include "editor/NavigationPanel.h"
#include "editor/ScriptEditors.h"
#include "editor/VariablesPanel.h"
#include "ui/CommandIds.h"

namespace {

constexpr PaneKind kOutline = {
    .name = "navigation",
    .caption = "Navigation",
    .command = ID_ViewNavigation,
    .side = PaneSide::Right,
    .size = 250,
    .smallestSize = 150,
    .type = &typeid(NavigationPanel),
    .make = MakePane<NavigationPanel>,
};

constexpr PaneKind kVariables = {
    .name = "variables",
    .caption = "Variables",
    .command = ID_ViewVariables,
    .side = PaneSide::Right,
    .size = 250,
    .smallestSize = 150,
    .type = &typeid(VariablesPanel),
    .make = MakePane<VariablesPanel>,
};

} // namespace

ScriptEditing::ScriptEditing(IAppFrame& frame)
{
    WindowParts& parts = frame.GetParts();
    parts.panes.push_back(&kOutline);
    parts.panes.push_back(&kVariables);
    parts.documentKinds.push_back(&kScriptDocuments);
    frame.GetCommands().Add(ID_FileNew, [&frame] { CreateNewEditor(frame, wxString(), true); });
    frame.GetCommands().Add(
        ID_ToolsConvertVariables, [&frame] { GetVariablesPanel(frame)->ImportLegacyComments(); },
        [&frame] { return IsPaneShown<VariablesPanel>(frame) && GetVariablesPanel(frame)->HasLegacyComments(); });
}
