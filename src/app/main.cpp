#include "app/KestrixApp.h"
#include "core/FileUtil.h"

#include <wx/log.h>

#include <clocale>
#include <cstdlib>
#include <string>
#include <vector>

wxIMPLEMENT_APP_NO_MAIN(KestrixApp);

int main(int argc, char** argv)
{
    // Without this, accents from dead keys may get lost. The user's own language would bring its letters into
    // comparisons.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    wxSetAssertHandler(nullptr); // A check that failed inside wxWidgets is no news for the user.
    wxLog::SetLogLevel(wxLOG_Info);

    // Left to itself, wxWidgets drops each argument that isn't text in the locale's encoding, which it also takes for
    // that of file names.
    setenv("G_FILENAME_ENCODING", "UTF-8", true);
    std::vector<std::wstring> texts;
    for (int i = 0; i < argc; ++i)
        texts.push_back(FileUtil::FromNativePath(argv[i]).ToStdWstring());
    std::vector<wchar_t*> arguments;
    for (std::wstring& text : texts)
        arguments.push_back(text.data());
    arguments.push_back(nullptr);

    // wxWidgets calls every start without a window a failure; handing files to a running program isn't one.
    const int status = wxEntry(argc, arguments.data());
    return status == -1 ? KestrixApp::ExitStatus() : status;
}
