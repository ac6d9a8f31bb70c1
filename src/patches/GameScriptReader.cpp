#include "patches/GameScriptReader.h"

#include "connection/AsyncGameExecutor.h"
#include "ui/IAppFrame.h"

#include <algorithm>
#include <utility>

void GameScriptReader::Read(std::vector<std::string> classifiers, Then then)
{
    Cancel();
    std::ranges::reverse(classifiers); // The next one is taken off the end.
    m_classifiers = std::move(classifiers);
    m_scripts.clear();
    m_then = std::move(then);
    ReadNext();
}

void GameScriptReader::ReadNext()
{
    while (!m_classifiers.empty() && m_scripts.contains(m_classifiers.back()))
        m_classifiers.pop_back();
    if (m_classifiers.empty())
        return Finish(true);

    int family = 0, genus = 0, species = 0, event = 0;
    PatchStatus::ParseClassifier(m_classifiers.back(), family, genus, species, event);
    const auto take = [this](bool isRead, const std::string& source) {
        if (!isRead)
            return Finish(false);
        m_scripts[m_classifiers.back()] = source;
        ReadNext();
    };
    m_frame.GetAsyncExecutor().GetScriptAsync(family, genus, species, event, m_guard.Wrap(take));
}

void GameScriptReader::Finish(bool isWhole)
{
    // What follows may ask the user, who may start again in the meantime.
    const Then then = std::exchange(m_then, {});
    then(std::exchange(m_scripts, {}), isWhole);
}
