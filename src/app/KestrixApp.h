#pragma once

#include "core/Preferences.h"

#include <wx/app.h>

/// The application: starts the program in the right order and owns its settings.
class KestrixApp : public wxApp
{
public:
    KestrixApp();
    ~KestrixApp() override;

    bool OnInit() override;

private:
    Preferences m_preferences;
};
