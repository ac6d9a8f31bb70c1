#pragma once

#include "ui/IAppFrame.h"

class ScriptoriumPanel;

/// Shows the scripts of a game, which can be opened, changed and deleted there.
class Scriptorium : public Capability
{
public:
    explicit Scriptorium(IAppFrame& frame);

private:
    void AddCommands();
    void ProvideServices();
    ScriptoriumPanel& Panel() const;
    void Refresh() const;
    /// Leaves the files and shows the running game.
    void UseRunningEngine() const;
    wxString NameRefresh() const;

    IAppFrame& m_frame;
};
