#include "controller/InjectToast.h"

#include "toolkit/FadingToast.h"
#include "toolkit/ShortText.h"
#include "ui/IAppFrame.h"

#include <wx/frame.h>
#include <wx/toolbar.h>

namespace {

constexpr std::size_t kMostLetters = 200;

/// Where the toast's right and top edges go, on the screen.
wxPoint FindCorner(const wxFrame& frame)
{
    const wxToolBar* toolBar = frame.GetToolBar();
    if (toolBar && toolBar->IsShown()) {
        const wxRect bar = toolBar->GetScreenRect();
        return {bar.x + bar.width - 13, bar.y + bar.height + 1};
    }
    const wxPoint lastColumn(frame.GetClientSize().x - 1, 0);
    return frame.ClientToScreen(frame.GetClientAreaOrigin() + lastColumn) + wxPoint(-12, 6);
}

} // namespace

void InjectToast::Show(const wxString& text)
{
    wxFrame* frame = m_frame.GetFrame();
    if (!frame)
        return;
    if (!m_toast)
        m_toast = new FadingToast(frame);
    const wxPoint corner = FindCorner(*frame);
    m_toast->ShowMessageRightAligned(ShortText(text, kMostLetters), corner.x, corner.y);
}
