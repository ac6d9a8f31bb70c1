#pragma once

#include "connection/EngineInfo.h"
#include "live/RepeatedQuestion.h"
#include "live/WatchQuestions.h"
#include "ui/ToolWindow.h"

class ActionMenu;
class GameDriver;
class IAppFrame;
class ScriptView;
class WatchList;
class WatchWindows;
class wxSplitterWindow;

/// Shows what some expressions are worth in the running game, for an agent or for all, and beside them the script that
/// the agent runs. The values follow the game every second. Its expressions are in the words of the game for which it
/// was opened, and an agent lives in one running copy of it: while the window shows another, it asks nothing.
class WatchFrame : public ToolWindow
{
public:
    WatchFrame(IAppFrame& frame, WatchWindows& watches, GameDriver& driver, const WatchTarget& target);

    /// Brings the values and the script up to date, then calls `done`. It is called at once when there is no game or
    /// the window already asks it, and never when the window is closed meanwhile.
    void RefreshFromGame(std::function<void()> done);

    void ApplyTheme(const ThemeColors& theme) override;
    void ApplyEditorSettings() override;
    void OnGameChanged() override;
    void OnConnected() override;

private:
    bool IsForShownGame() const;
    /// Takes over what is new about the watched copy: it may have another port, or a neighbour in its folder.
    void NoteCopy();
    /// Goes on once the window is connected, unless that is to another game than the watch's own.
    void WhenConnected(std::function<void()> then);
    WatchQuestions MakeQuestions() const;
    void ShowTitle();
    /// For the title: the game that the watch is for, while the window shows another.
    wxString NameOwnGame() const;
    void SetTarget(const WatchTarget& target);

    void LayOut();
    /// Shows the script beside the values where the user wants it and the game can tell it.
    void ShowOrHideScript();

    void OnListKey(wxKeyEvent& event);
    void ShowMenu(const wxPoint& place);
    void AddAgentItems(ActionMenu& menu);

    /// Sends what the user wants. `then` gets no text when the game didn't take it.
    void Send(const std::string& script, std::function<void(const std::string& reply)> then = {});
    /// Whether the game's debugger holds the agent.
    bool IsFollowed() const;
    void FollowAgentCode();
    void CycleClassifier();

    IAppFrame& m_frame;
    WatchWindows& m_watches;
    GameDriver& m_driver;
    const GameVersion m_game;
    std::optional<CreatureConnection::EngineInstance> m_copy; ///< of the game; nothing until one is connected
    WatchTarget m_target;
    wxSplitterWindow* m_splitter;
    WatchList* m_list;
    ScriptView* m_script;
    bool m_wantsScript = true;
    bool m_isRefreshing = false;
    RepeatedQuestion m_question;
    CallbackGuard m_guard;
};
