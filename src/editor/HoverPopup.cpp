#include "editor/HoverPopup.h"

#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "toolkit/ToolkitColour.h"
#include "toolkit/WrappingText.h"

#include <wx/dcclient.h>
#include <wx/html/htmlwin.h>
#include <wx/tokenzr.h>

#include <algorithm>

namespace {

constexpr int kPageWidth = 420;
const wxSize kTextMargin(8, 4);

/// A control that the user can read and scroll, while the keyboard stays where it was.
template<typename Control>
class WithoutFocus : public Control
{
public:
    using Control::Control;
    void SetFocus() override {}
};

/// The size of a text with some room around it.
wxSize MeasureText(wxWindow& window, const wxString& text)
{
    const wxClientDC dc(&window);
    int width = 0;
    int lines = 0;
    for (const wxString& line : wxStringTokenize(text, "\n", wxTOKEN_RET_EMPTY)) {
        width = std::max(width, dc.GetTextExtent(line).x);
        ++lines;
    }
    return {std::clamp(width + 40, 150, 400), std::clamp(lines * dc.GetTextExtent("X").y + 2 * kTextMargin.y, 40, 300)};
}

bool IsUserActionElsewhere(const wxEvent& event, const wxWindow& window)
{
    const wxEventType type = event.GetEventType();
    const wxEventType actions[] = {wxEVT_KEY_DOWN,  wxEVT_LEFT_DOWN, wxEVT_MIDDLE_DOWN, wxEVT_RIGHT_DOWN,
                                   wxEVT_AUX1_DOWN, wxEVT_AUX2_DOWN, wxEVT_MOUSEWHEEL,  wxEVT_MENU_OPEN};
    if (std::ranges::find(actions, type) == std::end(actions))
        return false;
    const auto* source = dynamic_cast<const wxWindow*>(event.GetEventObject());
    return !source || (source != &window && !window.IsDescendant(const_cast<wxWindow*>(source)));
}

} // namespace

HoverPopup::HoverPopup(wxWindow* parent) : wxPopupWindow(parent, wxBORDER_NONE)
{
    wxEvtHandler::AddFilter(this);
}

HoverPopup::~HoverPopup()
{
    wxEvtHandler::RemoveFilter(this);
}

int HoverPopup::FilterEvent(wxEvent& event)
{
    if (IsShown() && IsUserActionElsewhere(event, *this))
        Hide();
    return Event_Skip;
}

void HoverPopup::ShowPage(const std::string& html, const wxRect& place)
{
    Hide();
    DestroyChildren();
    auto* page = new WithoutFocus<wxHtmlWindow>(this, wxID_ANY, wxDefaultPosition, wxSize(kPageWidth, 2000),
                                                wxHW_SCROLLBAR_AUTO | wxBORDER_NONE);
    page->SetPage(wxString::FromUTF8(html));
    const wxHtmlContainerCell* content = page->GetInternalRepresentation();
    ShowAt(place, *page, wxSize(kPageWidth, content ? std::clamp(content->GetHeight() + 10, 40, 360) : 50));
}

void HoverPopup::ShowText(const std::string& text, const wxRect& place)
{
    Hide();
    DestroyChildren();
    const ThemeColors colours = ThemeColors::Get();
    const Preferences& preferences = Preferences::Current();
    auto* control = new WithoutFocus<WrappingText>(this, wxTE_READONLY | wxBORDER_NONE);
    control->SetFont(
        wxFontInfo(preferences.editorFontSize).Family(wxFONTFAMILY_TELETYPE).FaceName(preferences.editorFontName));
    SetBackgroundColour(ToToolkitColour(colours.hoverBackground));
    control->SetBackgroundColour(ToToolkitColour(colours.hoverBackground));
    control->SetForegroundColour(ToToolkitColour(colours.hoverText));
    const wxString shown = wxString::FromUTF8(text);
    control->ChangeValue(shown);
    ShowAt(place, *control, MeasureText(*control, shown), kTextMargin);
}

void HoverPopup::ShowAt(const wxRect& place, wxWindow& content, const wxSize& size, const wxSize& margin)
{
    content.SetCanFocus(false);
    content.SetSize(wxRect(size).Deflate(margin));
    SetClientSize(size);
    Position(place.GetPosition(), wxSize(0, place.height));
    Show();
}
