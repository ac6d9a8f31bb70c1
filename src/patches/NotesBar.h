#pragma once

#include <wx/panel.h>

#include <functional>

class wxTextCtrl;

/// Tells the user something above a document until it is closed. Of long notes it shows a few lines, which scroll.
class NotesBar : public wxPanel
{
public:
    /// `closed` runs when the user has closed it.
    NotesBar(wxWindow* parent, std::function<void()> closed);

    void ShowNotes(const wxString& notes);

private:
    void Dismiss();

    const std::function<void()> m_closed;
    wxTextCtrl* m_text = nullptr;
};
