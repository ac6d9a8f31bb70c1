#pragma once

#include <wx/string.h>

class FadingToast;
class IAppFrame;

/// Short messages that fade, below the right end of the main window's tool bar.
class InjectToast
{
public:
    explicit InjectToast(IAppFrame& frame) : m_frame(frame) {}
    void Show(const wxString& text);

private:
    IAppFrame& m_frame;
    FadingToast* m_toast = nullptr; ///< belongs to the main window
};
