#include "toolkit/OutputText.h"

#include "toolkit/MenuPlace.h"

#include <wx/menu.h>
#include <wx/textctrl.h>

#include <algorithm>

namespace {

constexpr int kSmallestFont = 2;

} // namespace

wxFont OutputText::MakeFont(const wxString& face, int size, int zoom)
{
    const int shown = std::max(kSmallestFont, zoom + std::max(kSmallestFont, size - 1));
    return {wxFontInfo(shown).Family(wxFONTFAMILY_MODERN).FaceName(face)};
}

void OutputText::SetFont(wxTextCtrl& text, const wxString& face, int size, int zoom)
{
    wxTextAttr style;
    style.SetFont(MakeFont(face, size, zoom));
    text.wxTextCtrlBase::SetFont(style.GetFont()); // The control's own would give all of the text one colour.
    text.SetStyle(0, text.GetLastPosition(), style);
    text.SetDefaultStyle(style);
}

void OutputText::RemoveStart(wxTextCtrl& text, long count)
{
    text.SetEditable(true);
    text.Remove(0, count);
    text.SetEditable(false);
}

void OutputText::ShowMenu(wxTextCtrl& text, const wxContextMenuEvent& event, const std::function<void()>& clear)
{
    const wxPoint belowCaret = text.PositionToCoords(text.GetInsertionPoint()) + wxPoint(0, text.GetCharHeight());
    wxMenu menu;
    menu.Append(wxID_COPY, "Copy")->Enable(text.CanCopy());
    menu.Append(wxID_SELECTALL, "Select All");
    menu.AppendSeparator();
    menu.Append(wxID_CLEAR, "Clear");
    switch (text.GetPopupMenuSelectionFromUser(menu, GetMenuPlace(event, text, belowCaret))) {
    case wxID_COPY:
        return text.Copy();
    case wxID_SELECTALL:
        return text.SelectAll();
    case wxID_CLEAR:
        return clear();
    default:
        return;
    }
}
