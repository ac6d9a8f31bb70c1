#pragma once

#include "toolkit/CallbackGuard.h"
#include "ui/IAppFrame.h"

#include <string>

/// The Help menu's guides to the language: one page with every command, shown in the user's browser. The newer games
/// write theirs themselves.
class CommandGuides : public Capability
{
public:
    explicit CommandGuides(IAppFrame& frame);

private:
    struct Guide;

    void Show(const Guide& guide);
    /// Shows the page that the running game writes.
    void AskGame(const Guide& guide);
    void Open(const std::string& page);

    IAppFrame& m_frame;
    CallbackGuard m_guard;
};

/// Opens a page in the user's browser, byte for byte, in place of the last one. False when that can't be done.
bool OpenHtmlInBrowser(const std::string& html, wxString& error);
