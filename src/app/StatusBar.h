#pragma once

#include <wx/statusbr.h>

/// A status bar in which a path that is too long keeps its end, where the name of the file is.
class StatusBar : public wxStatusBar
{
public:
    using wxStatusBar::wxStatusBar;

protected:
    void DrawFieldText(wxDC& dc, const wxRect& place, int field, int textHeight) override
    {
        const long whereToCut = GetStatusText(field).StartsWith("/") ? wxSTB_ELLIPSIZE_START : wxSTB_ELLIPSIZE_END;
        m_windowStyle = (m_windowStyle & ~(wxSTB_ELLIPSIZE_START | wxSTB_ELLIPSIZE_END)) | whereToCut;
        wxStatusBar::DrawFieldText(dc, place, field, textHeight);
    }
};
