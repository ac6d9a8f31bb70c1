#include "ui/CommandTable.h"

#include "toolkit/AltGrKey.h"
#include "ui/CommandIds.h"
#include "ui/Shortcuts.h"

static_assert(wxID_EXIT == 5006 && wxID_UNDO == 5007 && wxID_ABOUT == 5014 && wxID_PREFERENCES == 5022);
static_assert(wxID_CUT == 5031 && wxID_FIND == 5035 && wxID_SELECTALL == 5037);

namespace {

/// Keys from an accelerator table arrive for the first command that has them, even when its menu item is disabled. This
/// finds the one that can run, such as the one that injects scripts of another game.
int FindForSameKeys(const CommandTable& commands, int id)
{
    const auto keys = Shortcuts::Parse(Shortcuts::Accelerator(id), 0);
    if (!keys || commands.CanRun(id))
        return id;
    for (const ShortcutDef& other : Shortcuts::Definitions()) {
        if (commands.CanRun(other.commandId) && Shortcuts::Parse(Shortcuts::Accelerator(other.commandId), 0) == keys)
            return other.commandId;
    }
    return id;
}

} // namespace

void CommandTable::Add(int id, std::function<void()> run, std::function<bool()> isEnabled)
{
    m_commands[id] = {[run = std::move(run)](int) { run(); }, std::move(isEnabled), {}, {}};
}

void CommandTable::AddRange(int first, int last, const std::function<void(int index)>& run)
{
    for (int id = first; id <= last; ++id)
        Add(id, [run, index = id - first] { run(index); });
}

void CommandTable::Bind(wxEvtHandler& handler)
{
    const auto run = [this](wxCommandEvent& event) {
        const bool isFromKeys = !event.GetEventObject();
        if (isFromKeys && IsTypingKey())
            event.Skip();
        else
            Run(isFromKeys ? FindForSameKeys(*this, event.GetId()) : event.GetId());
    };
    const auto bind = [this, &handler, run](int first, int last) {
        handler.Bind(wxEVT_MENU, run, first, last);
        handler.Bind(wxEVT_UPDATE_UI, &CommandTable::OnUpdateUI, this, first, last);
    };
    for (const int id : {wxID_CUT, wxID_COPY, wxID_PASTE, wxID_SELECTALL, wxID_UNDO, wxID_REDO, wxID_FIND,
                         wxID_PREFERENCES, wxID_ABOUT, wxID_EXIT})
    {
        bind(id, id);
    }
    // The window itself answers to the list of its documents, which lies in between.
    bind(ID_FileNew, ID_WindowFirst - 1);
    bind(ID_WindowLast + 1, ID_End - 1);
}

const Command* CommandTable::Find(int id) const
{
    const auto found = m_commands.find(id);
    return found == m_commands.end() ? nullptr : &found->second;
}

bool CommandTable::CanRun(int id) const
{
    const Command* command = Find(id);
    return command && !m_isStopped && (!command->isEnabled || command->isEnabled());
}

void CommandTable::Run(int id)
{
    if (CanRun(id))
        Find(id)->run(id);
}

void CommandTable::OnUpdateUI(wxUpdateUIEvent& event)
{
    const Command* command = Find(event.GetId());
    event.Enable(CanRun(event.GetId()));
    if (command && command->isChecked)
        event.Check(command->isChecked());
    if (command && command->label)
        event.SetText(Shortcuts::Label(event.GetId(), command->label()));
}
