#include "commandline/CommandLine.h"

#include "commandline/CommandLinePanel.h"
#include "ui/CommandIds.h"

namespace {

Pane* MakeDockedPanel(wxWindow* parent, IAppFrame& frame)
{
    auto* panel = new CommandLinePanel(parent, frame);
    panel->onExit = [&frame] { HideCommandLine(frame); };
    return panel;
}

constexpr PaneKind kPane = {
    .name = "commandline",
    .caption = "Command Line",
    .command = ID_ViewCommandLine,
    .side = PaneSide::Bottom,
    .size = 200,
    .smallestSize = 100,
    .make = MakeDockedPanel,
};

} // namespace

CommandLine::CommandLine(IAppFrame& frame) : m_frame(frame)
{
    WindowParts& parts = frame.GetParts();
    parts.panes.push_back(&kPane);
    parts.services.GetCommandLineSession = [this] { return &GetSession(); };
    parts.services.SendToCommandLine = [&frame](const wxString& text) {
        if (text.empty())
            return;
        ShowCommandLine(frame);
        FindPane<CommandLinePanel>(frame)->PutInInput(text);
    };
    // Unlike other panes, it is shown to be typed in.
    parts.commands.Add(ID_ViewCommandLine, {[&frame](int) {
                                                if (IsPaneShown<CommandLinePanel>(frame))
                                                    HideCommandLine(frame);
                                                else
                                                    ShowCommandLine(frame);
                                            },
                                            {},
                                            [&frame] { return IsPaneShown<CommandLinePanel>(frame); },
                                            {}});
}

CommandLine::~CommandLine() = default;

CommandLineSession& CommandLine::GetSession()
{
    if (!m_session)
        m_session = std::make_unique<CommandLineSession>(m_frame);
    return *m_session;
}
