#pragma once

#include <wx/panel.h>

#include <functional>

class wxTextCtrl;

/// Shows the user notes above a document until they are closed. Long ones get a few lines, and scroll.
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
