#include "toolkit/WebPages.h"

#include "core/Preferences.h"
#include "core/ProjectInfo.h"
#include "core/WebAddress.h"

#include <wx/msgdlg.h>
#include <wx/utils.h>

void OpenWebPage(const wxString& address)
{
    const wxString kind = address.BeforeFirst(':').Lower();
    if (kind == "https" || kind == "http")
        wxLaunchDefaultBrowser(address);
    else
        wxMessageBox("This isn't the address of a web page:\n" + address, ProjectInfo::kTitle, wxOK | wxICON_WARNING);
}

wxString WikiPage(wxString name)
{
    name.Replace(" ", "_");
    return WikiAddress(Preferences::Current().wikiUrlTemplate, name);
}
