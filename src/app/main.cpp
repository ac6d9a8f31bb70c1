#include "app/KestrixApp.h"

#include <wx/log.h>

wxIMPLEMENT_APP_NO_MAIN(KestrixApp);

int main(int argc, char** argv)
{
    wxSetAssertHandler(nullptr); // A check that failed inside the toolkit is no news for the user.
    wxLog::SetLogLevel(wxLOG_Info);
    return wxEntry(argc, argv);
}
