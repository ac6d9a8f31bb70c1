#pragma once

#include <wx/event.h>

#include <functional>
#include <map>
#include <utility>

class AppController;
class IAppFrame;

/// What a command does, and how its menu item looks. Empty functions mean: always enabled, no mark, no change of text.
struct Command
{
    std::function<void(int id)> run;
    std::function<bool()> isEnabled;
    std::function<bool()> isChecked;
    std::function<wxString()> label;
};

/// The commands that both main windows share, by their identifiers.
///
/// A command without a row belongs to a capability that the program doesn't have: its menu item is disabled. So a new
/// capability adds its rows here and its items come alive.
class CommandTable
{
public:
    CommandTable(AppController& controller, IAppFrame& frame);

    /// Adds a row, as each main window does for the commands that concern its layout.
    void Add(int id, Command command) { m_commands[id] = std::move(command); }

    /// Whether the program has the command at all.
    bool Has(int id) const { return m_commands.contains(id); }

    /// Does what the command's menu item does, unless that is disabled.
    void Run(int id);

    /// Binds all commands to the window, and disables the menu items that have none.
    void Bind(wxEvtHandler& handler);

private:
    void AddFileCommands();
    void AddGameCommands();
    void AddEditCommands();
    void AddViewCommands();
    void AddInjectCommands();
    void AddHelpCommands();

    void Add(int id, std::function<void()> run, std::function<bool()> isEnabled = {});
    void OnUpdateUI(wxUpdateUIEvent& event);
    const Command* Find(int id) const;

    bool HasScript() const;
    bool HasDocument() const;

    void CloseActiveDocument();
    void OpenRecent(int index);
    void ClearRecent();
    void ShowAbout();

    AppController& m_controller;
    IAppFrame& m_frame;
    std::map<int, Command> m_commands;
};
