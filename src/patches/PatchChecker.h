#pragma once

#include "patches/GameScriptReader.h"
#include "patches/core/PatchRows.h"
#include "toolkit/BackgroundTask.h"

#include <functional>

/// Checks a patch against the running game, in the background.
class PatchChecker
{
public:
    /// `changed` is called whenever there is more to show. The patch must outlive this.
    PatchChecker(IAppFrame& frame, const WorldPatch::PatchFile& patch, std::function<void()> changed);

    /// Starts over. What another check still waits for is given up.
    void CheckAgainstGame();
    const PatchCheck& Get() const { return m_check; }

private:
    void CheckScripts();
    void CheckCobs();

    IAppFrame& m_frame;
    const WorldPatch::PatchFile& m_patch;
    const std::function<void()> m_changed;
    PatchCheck m_check;
    GameScriptReader m_scripts;
    BackgroundTask m_objects;
};
