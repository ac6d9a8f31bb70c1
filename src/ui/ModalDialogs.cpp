#include "ui/ModalDialogs.h"

#include <wx/modalhook.h>

namespace {

/// The toolkit keeps no list of them: the desktop's own dialogs aren't among its windows.
class DialogCounter : public wxModalDialogHook
{
public:
    DialogCounter() { Register(); }

    int open = 0;

protected:
    int Enter(wxDialog*) override
    {
        ++open;
        return wxID_NONE;
    }
    void Exit(wxDialog*) override { --open; }
};

// There from the start, so that it counts each dialog at both ends.
DialogCounter g_dialogs;

} // namespace

bool IsModalDialogOpen()
{
    return g_dialogs.open > 0;
}
