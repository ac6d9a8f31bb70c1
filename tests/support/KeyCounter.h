#pragma once

#include <wx/event.h>
#include <wx/eventfilter.h>

/// Counts how often a key arrives, whichever control has the keyboard.
class KeyCounter : public wxEventFilter
{
public:
    explicit KeyCounter(int wanted) : m_wanted(wanted) { wxEvtHandler::AddFilter(this); }
    ~KeyCounter() override { wxEvtHandler::RemoveFilter(this); }

    int FilterEvent(wxEvent& event) override
    {
        if (event.GetEventType() == wxEVT_CHAR_HOOK && static_cast<wxKeyEvent&>(event).GetKeyCode() == m_wanted)
            ++count;
        return Event_Skip;
    }

    int count = 0;

private:
    int m_wanted;
};
