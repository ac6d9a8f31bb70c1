#pragma once

#include "ui/WindowParts.h"

#include <memory>

class CommandLineSession;
class IAppFrame;

/// Talking to the running game line by line: the command line in its pane and over the game, and its snippets.
class CommandLine : public Capability
{
public:
    explicit CommandLine(IAppFrame& frame);
    ~CommandLine() override;

private:
    /// Made when it is first asked for: the window has no game before.
    CommandLineSession& GetSession();

    IAppFrame& m_frame;
    std::unique_ptr<CommandLineSession> m_session;
};
