#include "tools/References.h"

#include "tools/DecodeTablesFrame.h"
#include "tools/ReferenceFrame.h"
#include "ui/CommandIds.h"

namespace {

template<typename Window>
Window& Open(wxWeakRef<Window>& window, IAppFrame& frame)
{
    if (!window)
        window = new Window(frame);
    window->BringUp();
    return *window;
}

} // namespace

References::References(IAppFrame& frame)
{
    frame.GetCommands().Add(ID_HelpReference, [this, &frame] { Open(m_commands, frame); });
    frame.GetCommands().Add(ID_HelpValues, [this, &frame] { Open(m_values, frame); });

    Services& services = frame.GetServices();
    services.ShowReferenceWindow = [this, &frame](const std::string& command) {
        ReferenceFrame& window = Open(m_commands, frame);
        if (!command.empty())
            window.ShowCommand(command);
    };
    services.ShowValueReference = [this, &frame](const ValueDecodeInfo::TableRef& table, std::optional<int> value) {
        Open(m_values, frame).ShowTable(table, value);
    };
    services.RefreshReferenceIfOpen = [this] {
        if (m_commands)
            m_commands->RefreshContent();
        if (m_values)
            m_values->RefreshContent();
    };
}
