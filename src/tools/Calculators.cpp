#include "tools/Calculators.h"

#include "core/ThemeColors.h"
#include "tools/AnimStringDialog.h"
#include "tools/BitfieldCalculatorDialog.h"
#include "ui/CommandIds.h"

namespace {

/// Brings a dialog up, which is made when it is needed for the first time.
template<typename Dialog>
void Open(IAppFrame& frame, wxWeakRef<Dialog>& dialog)
{
    if (!dialog) {
        dialog = new Dialog(frame);
        dialog->ApplyTheme(ThemeColors::Get());
        dialog->CentreOnParent();
    }
    dialog->Show();
    dialog->Raise();
}

} // namespace

Calculators::Calculators(IAppFrame& frame)
{
    CommandTable& commands = frame.GetCommands();
    commands.Add(ID_ToolsBitfield, [this, &frame] { Open(frame, m_bits); });
    commands.Add(ID_ToolsAnimation, [this, &frame] { Open(frame, m_animation); });
}
