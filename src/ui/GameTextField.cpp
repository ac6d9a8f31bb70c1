#include "ui/GameTextField.h"

#include "core/GameText.h"

#include <wx/msgdlg.h>
#include <wx/textctrl.h>

#include <algorithm>

namespace {

constexpr std::size_t kMostInOneLine = 65'535; ///< GTK's fields hold no more.
constexpr std::size_t kMostInLines = 200'000;  ///< With more letters each key would take a second.

std::size_t GetLimit(const wxTextEntry& field)
{
    const auto* text = dynamic_cast<const wxTextCtrl*>(&field);
    return text && text->IsMultiLine() ? kMostInLines : kMostInOneLine;
}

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
    const std::size_t limit = GetLimit(field);
    const bool isWhole = text.length() <= limit;
    text.Truncate(limit);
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

    // The control is still inserting and will put the caret after text that isn't there any more.
    dynamic_cast<wxWindow&>(field).CallAfter([&field, caret] { field.SetInsertionPoint(caret); });
    return false;
}
