#include "ui/GameTextField.h"

#include "core/GameText.h"

#include <wx/msgdlg.h>
#include <wx/textentry.h>
#include <wx/window.h>

#include <algorithm>

namespace {

/// Fields of one line hold no more.
constexpr std::size_t kMostCharacters = 65'535;

/// What a field can show of the bytes.
wxString ShownText(std::string bytes)
{
    std::erase(bytes, '\0');
    return DecodeGameText(bytes);
}

} // namespace

void ShowGameText(wxTextEntry& field, const std::string& bytes)
{
    wxString text = ShownText(bytes);
    const bool isWhole = text.length() <= kMostCharacters;
    text.Truncate(kMostCharacters);
    if (field.GetValue() != text)
        field.ChangeValue(text);
    field.SetEditable(isWhole);
}

bool TakeGameTextField(wxTextEntry& field, std::string& bytes, wxWindow* parent)
{
    const wxString refused = field.GetValue();
    wxString unmappable;
    if (EncodeGameText(refused, bytes, &unmappable))
        return true;

    const wxString restored = ShownText(bytes);
    const auto change = std::mismatch(refused.begin(), refused.end(), restored.begin(), restored.end());
    const long caret = change.second - restored.begin();
    field.ChangeValue(restored);
    wxMessageBox(UnmappableGameTextMessage(unmappable), "Character Not Supported", wxOK | wxICON_INFORMATION, parent);

    // The control is still inserting and will put the caret behind what isn't there any more.
    dynamic_cast<wxWindow&>(field).CallAfter([&field, caret] { field.SetInsertionPoint(caret); });
    return false;
}
