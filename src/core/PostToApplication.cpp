#include "core/PostToApplication.h"

#include <wx/app.h>

#include <utility>

void PostToApplication(std::function<void()> call)
{
    if (wxAppConsole* application = wxAppConsole::GetInstance())
        application->CallAfter(std::move(call));
}
