#pragma once

#include <wx/stattext.h>

/// A label whose text changes and may be long. It breaks into as many lines as it needs in the width that its sizer
/// gives it, which has to be the whole row.
class WrappedLabel : public wxStaticText
{
public:
    explicit WrappedLabel(wxWindow* parent, long alignment = wxALIGN_LEFT);

    void ShowText(const wxString& text);

private:
    void Wrap();

    wxString m_text;
    int m_width = 0;
};
