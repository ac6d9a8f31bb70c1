#pragma once

#include <wx/eventfilter.h>
#include <wx/scrolwin.h>
#include <wx/sizer.h>

#include <functional>

class wxButton;

/// What the pages of documents have besides fields.

/// A page that can be scrolled. It moves for the keyboard, but never under a click. The wheel also moves it over fields
/// and lists that have nothing to scroll themselves. Where it has little width, its `FieldGrid`s and `ButtonRow`s take
/// more height instead.
class ScrolledPage : public wxScrolledWindow, private wxEventFilter
{
public:
    explicit ScrolledPage(wxWindow* parent, long directions = wxHSCROLL | wxVSCROLL);
    ~ScrolledPage() override;

protected:
    bool ShouldScrollToChildOnFocus(wxWindow* child) override;

private:
    int FilterEvent(wxEvent& event) override;
    void FitToWidth();
};

/// Adds a frame to the page's sizer, with this share of the height that its other contents leave.
wxStaticBoxSizer& AddFrame(wxWindow& page, const wxString& title, int share = 0);

/// Buttons beside each other, or below each other where there is little width.
class ButtonRow : public wxBoxSizer
{
public:
    explicit ButtonRow(wxWindow* parent) : wxBoxSizer(wxHORIZONTAL), m_parent(parent) {}

    wxButton& AddButton(const wxString& text, std::function<void()> onClick);

private:
    wxWindow* m_parent;
};

/// Lets the Tab key lead from control to control in the order in which the user sees them.
void LetTabKeyFollow(const wxSizer& layout);

/// A page that says why there is nothing else on it.
wxWindow* MakeEmptyPage(wxWindow* parent, const wxString& text);
