#pragma once

#include <wx/string.h>

class CaosEditorPanel;
class GameSession;
class IAppFrame;
class InjectToast;

/// Sends the active editor's script into the running game.
class ScriptInjector
{
public:
    ScriptInjector(IAppFrame& frame, GameSession& game, InjectToast& toast);

    /// Sends the whole text as one script, as Creatures 1 takes it.
    void InjectWhole();

    /// Sends the chosen kinds of sections, each as a command of its own.
    void InjectSections(bool install, bool events, bool remove);

    enum class CheckResult
    {
        Clean,
        Warnings, ///< of the remove script only; they don't keep a script from the game
        Errors,   ///< also when there is no editor
    };

    /// Checks the active editor's script and reports what is wrong in the error pane.
    CheckResult CheckActiveEditor();

    /// The same as a command of its own: also says that all is well.
    void ReportCheck();

private:
    IAppFrame& m_frame;
    GameSession& m_game;
    InjectToast& m_toast;
};
