#include "live/AgentInspectorPanel.h"

#include "caos/ClassifierNames.h"
#include "connection/AsyncGameExecutor.h"
#include "core/FileUtil.h"
#include "live/LiveGame.h"
#include "toolkit/ActionMenu.h"
#include "toolkit/ItemTree.h"
#include "toolkit/ToolkitColour.h"
#include "ui/OutputPanel.h"

#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/sizer.h>

#include <algorithm>

namespace {

constexpr std::chrono::seconds kPause(3);

struct AgentItemData : wxTreeItemData
{
    explicit AgentItemData(const AgentFGSU& itemEntry) : entry(itemEntry) {}

    AgentFGSU entry;
};

const AgentFGSU& EntryOf(const wxTreeCtrl& tree, const wxTreeItemId& item)
{
    return static_cast<const AgentItemData*>(tree.GetItemData(item))->entry;
}

/// The species, genus or family that an entry belongs to; a family belongs to none.
AgentFGSU GroupOf(AgentFGSU entry)
{
    int& last = entry.unid >= 0      ? entry.unid
                : entry.species >= 0 ? entry.species
                : entry.genus >= 0   ? entry.genus
                                     : entry.family;
    last = -1;
    return entry;
}

std::string Identify(const AgentFGSU& entry)
{
    return std::to_string(entry.family) + ' ' + std::to_string(entry.genus) + ' ' + std::to_string(entry.species) +
           ' ' + std::to_string(entry.unid);
}

} // namespace

AgentInspectorPanel::AgentInspectorPanel(wxWindow* parent, IAppFrame& frame)
    : Pane(parent),
      m_frame(frame),
      m_tree(new ItemTree(this, wxTR_HIDE_ROOT)),
      m_keeper(*m_tree, [this](const wxTreeItemId& item) { return Identify(EntryOf(*m_tree, item)); }),
      m_question(kPause, [this](std::function<void()> answered) { Ask(std::move(answered)); })
{
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(m_tree, 1, wxEXPAND);
    SetSizer(sizer);
    m_tree->AddRoot("Agents");

    m_tree->Bind(wxEVT_TREE_ITEM_ACTIVATED, &AgentInspectorPanel::OnItemActivated, this);
    m_tree->Bind(wxEVT_TREE_ITEM_MENU, &AgentInspectorPanel::OnItemMenu, this);
    ApplyTheme(ThemeColors::Get());
}

void AgentInspectorPanel::OnShown(bool shown)
{
    if (shown)
        m_question.Start();
    else
        m_question.Stop();
}

void AgentInspectorPanel::OnGameChanged()
{
    ++m_world;
    m_agents.clear();
    m_nodes.clear();
    m_tree->DeleteAllItems();
    m_tree->AddRoot("Agents");
    AskSoon();
}

void AgentInspectorPanel::AskSoon()
{
    if (m_question.IsRunning())
        m_question.Start();
}

void AgentInspectorPanel::Ask(std::function<void()> answered)
{
    if (!HasLiveGame(m_frame))
        return answered();
    const GameVersion game = m_frame.GetGameVersion();
    m_frame.GetAsyncExecutor().Execute(
        AgentListQuestion(game),
        m_guard.Wrap([this, game, answered = std::move(answered)](bool ok, const std::string& reply, int errorCode) {
            if (ok && errorCode == 0) {
                if (std::optional<LiveAgents> agents = ReadAgentList(game, reply))
                    Show(std::move(*agents));
            }
            answered();
        }));
}

void AgentInspectorPanel::Show(LiveAgents agents)
{
    const LiveAgents gone = FindMissing(m_agents, agents);
    const LiveAgents come = FindMissing(agents, m_agents);
    m_agents = std::move(agents);
    if (gone.empty() && come.empty())
        return;
    m_keeper.Change([&] {
        for (const AgentFGSU& agent : gone)
            RemoveItem(agent);
        for (const AgentFGSU& agent : come)
            GetItem(agent);
    });
}

wxTreeItemId AgentInspectorPanel::GetItem(const AgentFGSU& entry)
{
    if (entry.family < 0)
        return m_tree->GetRootItem();
    wxTreeItemId& item = m_nodes[entry];
    if (!item.IsOk())
        item = m_tree->AppendItem(GetItem(GroupOf(entry)), MakeLabel(entry), -1, -1, new AgentItemData(entry));
    return item;
}

void AgentInspectorPanel::RemoveItem(AgentFGSU entry)
{
    for (; entry.family >= 0; entry = GroupOf(entry)) {
        const auto item = m_nodes.find(entry);
        if (item == m_nodes.end() || m_tree->ItemHasChildren(item->second) || IsListed(entry))
            return;
        m_tree->Delete(item->second);
        m_nodes.erase(item);
    }
}

bool AgentInspectorPanel::IsListed(const AgentFGSU& entry) const
{
    return std::ranges::binary_search(m_agents, entry);
}

wxString AgentInspectorPanel::MakeLabel(const AgentFGSU& entry) const
{
    if (entry.unid >= 0)
        return wxString::Format("Agent %d", entry.unid);
    const auto label = [](const std::string& numbers, const std::string& name, const std::string& nameless) {
        const std::string text = name.empty() ? nameless : numbers + " - " + name;
        return FileUtil::DecodeUtf8OrLatin1(text.data(), text.size());
    };
    const ClassifierNames& names = m_frame.GetClassifierNames();
    std::string numbers = std::to_string(entry.family);
    if (entry.genus < 0)
        return label(numbers, names.GetFamilyName(entry.family), "Family " + numbers);
    const std::string genus = std::to_string(entry.genus);
    numbers += ' ' + genus;
    if (entry.species < 0)
        return label(numbers, names.GetGenusName(entry.family, entry.genus), "Genus " + genus);
    numbers += ' ' + std::to_string(entry.species);
    return label(numbers, names.GetSpeciesName(entry.family, entry.genus, entry.species), numbers);
}

void AgentInspectorPanel::OnItemActivated(wxTreeEvent& event)
{
    const AgentFGSU& entry = EntryOf(*m_tree, event.GetItem());
    if (entry.unid >= 0)
        Watch(entry);
    else
        m_tree->Toggle(event.GetItem());
}

void AgentInspectorPanel::OnItemMenu(wxTreeEvent& event)
{
    const AgentFGSU agent = EntryOf(*m_tree, event.GetItem()); // The item may go while the menu is open.
    if (!IsListed(agent))
        return;
    m_tree->SelectItem(event.GetItem());
    const GameVersion game = m_frame.GetGameVersion();
    const std::string id = std::to_string(agent.unid);
    const wxString type = wxString::Format("%d %d %d", agent.family, agent.genus, agent.species);

    ActionMenu menu(*this);
    const auto add = [&](const wxString& label, auto action) { menu.Add(label, ForThisWorld(action)); };
    if (agent.unid >= 0) {
        add("Watch Agent", [=, this] { Watch(agent); });
        menu.AppendSeparator();
        add("Kill Agent", [=, this] { RunIfConfirmed(KillCommand(game, agent), "Confirm Kill", "Kill this agent?"); });
    }
    add("Kill All of Type", [=, this] {
        RunIfConfirmed(KillAllCommand(game, agent), "Confirm Kill All", "Kill all agents of type " + type + "?");
    });
    if (agent.unid >= 0 && IsNewerGame(game)) {
        menu.AppendSeparator();
        add("Center Camera on Agent", [=, this] { Run("targ agnt " + id + "\ncmrt 0"); });
        add("Track Agent", [=, this] { Run("trck agnt " + id + " 0 0 2 0"); });
    }
    m_tree->PopupMenu(&menu, event.GetPoint());
}

void AgentInspectorPanel::Watch(const AgentFGSU& agent)
{
    m_frame.GetServices().CreateWatchWindow(agent.family, agent.genus, agent.species, agent.unid);
}

void AgentInspectorPanel::RunIfConfirmed(const std::string& command, const wxString& title, const wxString& question)
{
    auto run = ForThisWorld([this, command] { Run(command); });
    if (wxMessageBox(question, title, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, m_frame.GetFrame()) == wxYES)
        run();
}

std::function<void()> AgentInspectorPanel::ForThisWorld(std::function<void()> action)
{
    return m_guard.Wrap([this, world = m_world, action = std::move(action)] {
        if (world == m_world)
            action();
        else
            ReportError(m_frame, "Nothing was sent. The Agent Inspector shows other agents now.");
    });
}

void AgentInspectorPanel::Run(const std::string& command)
{
    m_frame.WhenConnected(ForThisWorld([this, command] {
        m_frame.GetAsyncExecutor().Execute(command, m_guard.Wrap([this](auto&&...) { AskSoon(); }));
    }));
}

void AgentInspectorPanel::ApplyTheme(const ThemeColors& colours)
{
    const PanelColours panel(colours);
    SetBackgroundColour(panel.background);
    m_tree->SetBackgroundColour(panel.background);
    m_tree->SetForegroundColour(panel.text);
    Refresh();
}
