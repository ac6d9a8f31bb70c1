#include "toolkit/HeldMouse.h"

#include <wx/event.h>
#include <wx/window.h>

namespace {

class HeldMouse : public wxEventFilter
{
public:
    HeldMouse() { wxEvtHandler::AddFilter(this); }
    ~HeldMouse() override { wxEvtHandler::RemoveFilter(this); }

    int FilterEvent(wxEvent& event) override
    {
        if (event.GetEventType() != wxEVT_DESTROY)
            return Event_Skip;
        auto* window = dynamic_cast<wxWindow*>(event.GetEventObject());
        wxWindow* holder = wxWindow::GetCapture();
        while (window && holder && (holder == window || window->IsDescendant(holder))) {
            holder->ReleaseMouse();
            wxWindow* next = wxWindow::GetCapture();
            holder = next == holder ? nullptr : next;
        }
        return Event_Skip;
    }
};

} // namespace

std::unique_ptr<wxEventFilter> ReleaseHeldMouse()
{
    return std::make_unique<HeldMouse>();
}
