#include "ui/GameTextField.h"

#include "core/GameText.h"

#include <wx/msgdlg.h>
#include <wx/textctrl.h>

#include <algorithm>

bool TakeGameTextField(wxTextCtrl& field, std::string& bytes, wxWindow* parent)
{
    const wxString refused = field.GetValue();
    wxString unmappable;
    if (EncodeGameText(refused, bytes, &unmappable))
        return true;

    std::string shown = bytes;
    std::erase(shown, '\0');
    const wxString restored = DecodeGameText(shown);
    const auto change = std::mismatch(refused.begin(), refused.end(), restored.begin(), restored.end());
    const long caret = change.second - restored.begin();
    field.ChangeValue(restored);
    wxMessageBox(UnmappableGameTextMessage(unmappable), "Character Not Supported", wxOK | wxICON_INFORMATION, parent);

    // The control is still inserting and will put the caret behind what isn't there any more.
    field.CallAfter([&field, caret] { field.SetInsertionPoint(caret); });
    return false;
}
