#include "editor/ScriptEditing.h"

#include "editor/NavigationPanel.h"
#include "editor/ScriptEditors.h"
#include "ui/CommandIds.h"

namespace {

constexpr PaneKind kOutline = {
    .name = "navigation",
    .caption = "Navigation",
    .command = ID_ViewNavigation,
    .side = PaneSide::Right,
    .size = 250,
    .smallestSize = 150,
    .make = MakePane<NavigationPanel>,
};

} // namespace

ScriptEditing::ScriptEditing(IAppFrame& frame)
{
    WindowParts& parts = frame.GetParts();
    parts.panes.push_back(&kOutline);
    parts.documentKinds.push_back(&kScriptDocuments);
    frame.GetCommands().Add(ID_FileNew, [&frame] { CreateNewEditor(frame, wxString(), true); });
}
