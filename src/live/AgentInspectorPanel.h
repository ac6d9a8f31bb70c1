#pragma once

#include "live/AgentList.h"
#include "live/RepeatedQuestion.h"
#include "toolkit/CallbackGuard.h"
#include "toolkit/TreeKeeper.h"
#include "ui/Pane.h"

#include <functional>
#include <map>

/// Shows the agents of the running game by family, genus and species, and follows as they come and go.
class AgentInspectorPanel : public Pane
{
public:
    AgentInspectorPanel(wxWindow* parent, IAppFrame& frame);

    void OnShown(bool shown) override;
    void OnGameChanged() override;
    void OnConnected() override { OnGameChanged(); }
    void ApplyTheme(const ThemeColors& colours) override;

private:
    void Ask(std::function<void()> answered);
    void AskSoon();
    /// Changes the tree only where agents have come or gone.
    void Show(LiveAgents agents);
    /// The item of an agent or a group, made if it isn't there, and so are the groups that it belongs to.
    wxTreeItemId GetItem(const AgentFGSU& entry);
    /// Removes the item of an agent that has gone, and the groups that are empty without it.
    void RemoveItem(AgentFGSU entry);
    /// Whether the game lists just this.
    bool IsListed(const AgentFGSU& entry) const;
    wxString MakeLabel(const AgentFGSU& entry) const;

    void OnItemActivated(wxTreeEvent& event);
    void OnItemMenu(wxTreeEvent& event);
    /// What is to be done with the agents that the tree shows now. Once it has turned to another game, or to one that
    /// was started again, the user hears that instead.
    std::function<void()> ForThisWorld(std::function<void()> action);
    void Watch(const AgentFGSU& agent);
    /// Runs a command that was meant for the agents that the tree shows, in their game and in no other.
    void Run(const std::string& command);
    void RunIfConfirmed(const std::string& command, const wxString& title, const wxString& question);

    IAppFrame& m_frame;
    wxTreeCtrl* m_tree;
    TreeKeeper m_keeper;
    LiveAgents m_agents;
    /// The items by what they stand for. Families, genera and species have -1 in place of what they leave open.
    std::map<AgentFGSU, wxTreeItemId> m_nodes;
    RepeatedQuestion m_question;
    CallbackGuard m_guard;
    int m_world = 0; ///< counts the games that the tree has turned to
};
