#pragma once

#include "tools/PreferenceFields.h"

#include <wx/dialog.h>

class ColoursPage;
class ShortcutsPage;

/// Shows the settings on six pages for the user to change. It changes none by itself: after `wxID_OK`, `Store` writes
/// down what its controls show. `wxID_RESET` means that the user wants the defaults back, and the program restarted.
class PreferencesDialog : public wxDialog
{
public:
    /// `previewOpacity` gets the opacity of the popup command line, in percent, whenever the user moves it.
    PreferencesDialog(wxWindow* parent, const Preferences& preferences, std::function<void(int)> previewOpacity);

    /// Leaves alone the settings that the dialog doesn't have.
    void Store(Preferences& preferences) const;
    /// Whether the user asked for the built-in colours. They count as changed then.
    bool WereColoursReset() const;

private:
    void OnResetDefaults();

    PreferenceFields m_fields; ///< of the pages for plain settings
    ShortcutsPage* m_shortcuts;
    ColoursPage* m_colours;
};
