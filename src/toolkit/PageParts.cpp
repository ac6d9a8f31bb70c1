#include "toolkit/PageParts.h"

#include "toolkit/CurrentEvent.h"
#include "toolkit/FieldGrid.h"
#include "toolkit/WrappedLabel.h"

#include <gtk/gtk.h>
#include <wx/button.h>
#include <wx/panel.h>
#include <wx/statbox.h>

#include <utility>

namespace {

constexpr int kScrollStep = 10;
constexpr int kFrameWidth = 28; ///< of a frame around fields, on both sides together

/// Where the window is scrolled to. Null for one that never scrolls.
GtkAdjustment* GetVerticalPlace(const wxWindow& window)
{
    GtkWidget* handle = window.GetHandle();
    return GTK_IS_SCROLLED_WINDOW(handle) ? gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(handle)) : nullptr;
}

bool HasMoreThanItShows(const wxWindow& window)
{
    GtkAdjustment* place = GetVerticalPlace(window);
    return place && gtk_adjustment_get_upper(place) > gtk_adjustment_get_page_size(place);
}

/// Calls a function with all parts of a kind.
template<typename Part, typename Function>
void ForEach(wxSizer& rows, const Function& function)
{
    if (auto* part = dynamic_cast<Part*>(&rows))
        function(*part);
    for (const wxSizerItem* item : rows.GetChildren())
        if (wxSizer* inner = item->IsWindow() ? item->GetWindow()->GetSizer() : item->GetSizer())
            ForEach<Part>(*inner, function);
}

/// A frame that is as wide as its contents need, and shortens its title.
class Frame : public wxStaticBox
{
public:
    Frame(wxWindow& page, const wxString& title) : wxStaticBox(&page, wxID_ANY, title)
    {
        GtkWidget* label = gtk_frame_get_label_widget(GTK_FRAME(GetHandle()));
        gtk_label_set_ellipsize(GTK_LABEL(label), PANGO_ELLIPSIZE_END);
    }

protected:
    wxSize DoGetBestSize() const override { return wxSize(1, 1); }
};

} // namespace

ScrolledPage::ScrolledPage(wxWindow* parent, long directions)
    : wxScrolledWindow(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, directions | wxTAB_TRAVERSAL)
{
    SetScrollRate(directions & wxHSCROLL ? FromDIP(kScrollStep) : 0, FromDIP(kScrollStep));
    gtk_scrolled_window_set_overlay_scrolling(GTK_SCROLLED_WINDOW(m_widget), false); // The bar shows there is more.
    AddFilter(this);
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        FitToWidth();
        // A scroll bar for the height takes up some of the width, and wxWidgets is late to say so.
        CallAfter([this] {
            if (GetVirtualSize().x > GetClientSize().x) {
                FitToWidth();
                FitInside();
            }
            wxWindow* field = FindFocus();
            if (!field || field == this || !IsDescendant(field))
                return;
            wxChildFocusEvent focused(field);
            HandleOnChildFocus(focused); // so that nobody types into a field that is out of view
        });
    });
}

ScrolledPage::~ScrolledPage()
{
    RemoveFilter(this);
}

int ScrolledPage::FilterEvent(wxEvent& event)
{
    if (event.GetEventType() != wxEVT_MOUSEWHEEL)
        return Event_Skip;
    const auto& wheel = static_cast<const wxMouseEvent&>(event);
    auto* field = dynamic_cast<wxWindow*>(event.GetEventObject());
    if (!field || field == this || !IsDescendant(field) || !HasMoreThanItShows(*this) || wheel.ControlDown() ||
        wheel.GetWheelAxis() != wxMOUSE_WHEEL_VERTICAL)
        return Event_Skip;
    for (; field != this; field = field->GetParent()) {
        if (HasMoreThanItShows(*field)) // The rows of a list lie in a window of their own, which its parent scrolls.
            return Event_Skip;
    }
    GtkAdjustment* place = GetVerticalPlace(*this);
    const double steps = 1.0 * wheel.GetLinesPerAction() * wheel.GetWheelRotation() / wheel.GetWheelDelta();
    gtk_adjustment_set_value(place, gtk_adjustment_get_value(place) - steps * gtk_adjustment_get_step_increment(place));
    return Event_Processed;
}

void ScrolledPage::FitToWidth()
{
    wxSizer* rows = GetSizer();
    if (!rows)
        return;
    const int width = GetClientSize().x;
    const auto isTooWide = [&] { return rows->CalcMin().x > width; };
    ForEach<FieldGrid>(*rows, [](FieldGrid& grid) { grid.PutLabelsBeside(); });
    ForEach<ButtonRow>(*rows, [](ButtonRow& buttons) { buttons.SetOrientation(wxHORIZONTAL); });
    if (isTooWide())
        ForEach<FieldGrid>(*rows, [&](FieldGrid& grid) { grid.PutLabelsAbove(width - FromDIP(kFrameWidth)); });
    if (isTooWide())
        ForEach<ButtonRow>(*rows, [](ButtonRow& buttons) { buttons.SetOrientation(wxVERTICAL); });
    InvalidateBestSize(); // from which wxWidgets takes what there is to scroll
}

bool ScrolledPage::ShouldScrollToChildOnFocus(wxWindow*)
{
    const auto event = GetCurrentEvent();
    return !event || event->type != GDK_BUTTON_PRESS;
}

wxStaticBoxSizer& AddFrame(wxWindow& page, const wxString& title, int share)
{
    auto* frame = new wxStaticBoxSizer(new Frame(page, title), wxVERTICAL);
    page.GetSizer()->Add(frame, wxSizerFlags(share).Expand().Border(wxALL, page.FromDIP(4)));
    return *frame;
}

wxButton& ButtonRow::AddButton(const wxString& text, std::function<void()> onClick)
{
    auto* button = new wxButton(m_parent, wxID_ANY, text);
    button->Bind(wxEVT_BUTTON, [onClick = std::move(onClick)](wxCommandEvent&) { onClick(); });
    Add(button, wxSizerFlags().Border(wxRIGHT, m_parent->FromDIP(4)));
    return *button;
}

void LetTabKeyFollow(const wxSizer& layout)
{
    wxWindow* previous = nullptr;
    const std::function<void(const wxSizer&)> follow = [&](const wxSizer& sizer) {
        for (const wxSizerItem* item : sizer.GetChildren()) {
            if (item->IsSizer())
                follow(*item->GetSizer());
            if (!item->IsWindow())
                continue;
            if (previous)
                item->GetWindow()->MoveAfterInTabOrder(previous);
            previous = item->GetWindow();
        }
    };
    follow(layout);
}

wxWindow* MakeEmptyPage(wxWindow* parent, const wxString& text)
{
    auto* page = new wxPanel(parent);
    auto* label = new WrappedLabel(page, wxALIGN_CENTRE_HORIZONTAL);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->AddStretchSpacer();
    rows->Add(label, wxSizerFlags().Expand().Border(wxALL, page->FromDIP(16)));
    rows->AddStretchSpacer();
    page->SetSizer(rows);
    page->SetCanFocus(false); // Tab would stop where nothing is.
    label->ShowText(text);
    return page;
}
