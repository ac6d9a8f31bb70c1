#pragma once

#include "cobeditor/CobItem.h"

#include <wx/menu.h>

#include <memory>

class CobEditorPanel;

/// The menus of an object editor. Each offers what fits where it comes up.
namespace CobMenus {

/// For an item of the tree. Null when there is nothing to do with it.
std::unique_ptr<wxMenu> MakeItemMenu(CobEditorPanel& editor, const CobItem& item);

/// For the button that adds things: to the agent that the user works on, and to the document.
std::unique_ptr<wxMenu> MakeAddMenu(CobEditorPanel& editor);

} // namespace CobMenus
