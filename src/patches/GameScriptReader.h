#pragma once

#include "patches/core/PatchStatus.h"
#include "toolkit/CallbackGuard.h"

#include <functional>
#include <string>
#include <vector>

class IAppFrame;

/// Reads scripts of the running game in the background, one after the other, so that others get their turn.
class GameScriptReader
{
public:
    /// `isWhole` is false when a script couldn't be read. Those after it aren't asked for then.
    using Then = std::function<void(PatchStatus::GameScripts scripts, bool isWhole)>;

    explicit GameScriptReader(IAppFrame& frame) : m_frame(frame) {}

    /// Reads the scripts with these classifiers. What was read before is given up, and nothing follows it.
    void Read(std::vector<std::string> classifiers, Then then);
    void Cancel() { m_guard.Renew(); }

private:
    void ReadNext();
    void Finish(bool isWhole);

    IAppFrame& m_frame;
    std::vector<std::string> m_classifiers;
    PatchStatus::GameScripts m_scripts;
    Then m_then;
    CallbackGuard m_guard;
};
