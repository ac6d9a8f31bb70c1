#include "scriptorium/ListingReader.h"

#include <algorithm>
#include <utility>

void ListingReader::Read(ScriptListing known, Wanted wanted, Receiver receive)
{
    m_isReading = true;
    m_known = std::move(known);
    m_wanted = std::move(wanted);
    m_receive = std::move(receive);
    m_isObsolete = m_isAsking;
    if (!m_isAsking)
        AskForMissing();
}

void ListingReader::AskForMissing()
{
    std::vector<ScriptPath> places = m_known.FindMissing(m_wanted(m_known));
    if (places.empty()) {
        Finish(State::Done);
        return;
    }
    // What is higher up comes first, so that the tree grows from there.
    std::ranges::stable_sort(places, {}, &ScriptPath::size);
    m_isAsking = true;
    m_game.List(places, m_guard.Wrap([this, places](const std::optional<LiveScripts::Numbers>& numbers) {
        OnAnswer(places, numbers);
    }));
}

void ListingReader::OnAnswer(const std::vector<ScriptPath>& places, const std::optional<LiveScripts::Numbers>& numbers)
{
    m_isAsking = false;
    if (!m_isReading)
        return;
    if (std::exchange(m_isObsolete, false)) {
        AskForMissing();
        return;
    }
    if (!numbers) {
        Finish(State::Failed);
        return;
    }
    for (std::size_t i = 0; i < numbers->size(); ++i)
        m_known.Set(places[i], (*numbers)[i]);
    m_receive(State::GoesOn, m_known);
    AskForMissing();
}

void ListingReader::Finish(State state)
{
    m_isReading = false;
    // The receiver may go on reading at once.
    const Receiver receive = std::exchange(m_receive, {});
    receive(state, std::exchange(m_known, {}));
}
