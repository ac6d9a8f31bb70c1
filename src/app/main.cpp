#include "app/KestrixApp.h"

#include <wx/log.h>

wxIMPLEMENT_APP_NO_MAIN(KestrixApp);

int main(int argc, char** argv)
{
    wxSetAssertHandler(nullptr); // A check that failed inside the toolkit is no news for the user.
    wxLog::SetLogLevel(wxLOG_Info);
    // The toolkit calls every start without a window a failure; handing files to a running program is none.
    const int status = wxEntry(argc, argv);
    return status == -1 ? KestrixApp::ExitStatus() : status;
}
