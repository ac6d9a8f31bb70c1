#pragma once

#include <wx/scrolwin.h>
#include <wx/sizer.h>

#include <functional>

class wxButton;

/// What the pages of documents have besides fields.

/// A page that can be scrolled. It moves for the keyboard, but never under a click.
class ScrolledPage : public wxScrolledWindow
{
public:
    explicit ScrolledPage(wxWindow* parent);

protected:
    bool ShouldScrollToChildOnFocus(wxWindow* child) override;
};

/// Adds a frame to the page's sizer, with this share of the height that its other contents leave.
wxStaticBoxSizer& AddFrame(wxWindow& page, const wxString& title, int share = 0);

/// Buttons beside each other.
class ButtonRow : public wxBoxSizer
{
public:
    explicit ButtonRow(wxWindow* parent) : wxBoxSizer(wxHORIZONTAL), m_parent(parent) {}

    wxButton& AddButton(const wxString& text, std::function<void()> onClick);

private:
    wxWindow* m_parent;
};

/// A page that says why there is nothing else on it.
wxWindow* MakeEmptyPage(wxWindow* parent, const wxString& text);
