#pragma once

#include <wx/event.h>

#include <functional>
#include <map>
#include <utility>

/// What a command does, and how its menu item looks. Empty functions mean: always enabled, no mark, no change of text.
struct Command
{
    std::function<void(int id)> run;
    std::function<bool()> isEnabled;
    std::function<bool()> isChecked;
    std::function<wxString()> label;
};

/// The commands of a main window, by their identifiers. Each capability adds its own rows.
///
/// A command without a row belongs to a capability that the program doesn't have: its menu item is disabled.
class CommandTable
{
public:
    void Add(int id, Command command) { m_commands[id] = std::move(command); }
    void Add(int id, std::function<void()> run, std::function<bool()> isEnabled = {});
    /// The rows from one identifier to another, which all do the same with their place in the row.
    void AddRange(int first, int last, const std::function<void(int index)>& run);

    /// Whether the program has the command at all.
    bool Has(int id) const { return m_commands.contains(id); }
    /// Whether its menu item is enabled.
    bool CanRun(int id) const;
    /// Does what the command's menu item does, unless that is disabled.
    void Run(int id);

    /// Lets no command run any more. The window is going, and takes along what the command would be about.
    void Stop() { m_isStopped = true; }

    /// Binds all commands to the window, and disables the menu items that have none.
    void Bind(wxEvtHandler& handler);

private:
    void OnUpdateUI(wxUpdateUIEvent& event);
    const Command* Find(int id) const;

    std::map<int, Command> m_commands;
    bool m_isStopped = false;
};
