#pragma once

#include "formats/AgentItem.h"

#include <wx/menu.h>

#include <memory>

class AgentEditorPanel;

/// The menus of an agent editor. Each offers what fits where it comes up.
namespace AgentMenus {

/// For an item of the tree, which needn't be the selected one. Null when there is nothing to do with it.
std::unique_ptr<wxMenu> MakeItemMenu(AgentEditorPanel& editor, const AgentItem& item);

/// For the empty part of the tree.
std::unique_ptr<wxMenu> MakeBackgroundMenu(AgentEditorPanel& editor);

/// For the button that adds things.
std::unique_ptr<wxMenu> MakeAddMenu(AgentEditorPanel& editor);

} // namespace AgentMenus
