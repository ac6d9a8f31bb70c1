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
    void UseRunningEngine() const;
    /// Shows the running game if files are shown.
    void LeaveFiles() const;
    wxString NameRefresh() const;

    IAppFrame& m_frame;
};
