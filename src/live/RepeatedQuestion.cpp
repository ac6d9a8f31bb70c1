#include "live/RepeatedQuestion.h"

RepeatedQuestion::RepeatedQuestion(std::chrono::milliseconds pause, Ask ask)
    : m_pause(static_cast<int>(pause.count())), m_ask(std::move(ask))
{
    m_timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { AskOnce(); });
}

void RepeatedQuestion::Start()
{
    m_isRunning = true;
    if (!m_isAsking)
        m_timer.StartOnce(1);
}

void RepeatedQuestion::Stop()
{
    m_isRunning = false;
    m_timer.Stop();
}

void RepeatedQuestion::AskOnce()
{
    m_isAsking = true;
    m_ask(m_guard.Wrap([this] {
        m_isAsking = false;
        Wait();
    }));
}

void RepeatedQuestion::Wait()
{
    if (m_isRunning && !m_isAsking && !m_timer.IsRunning())
        m_timer.StartOnce(m_pause);
}
