#pragma once

#include "formats/ContainerFile.h"

#include <wx/dialog.h>

#include <span>
#include <vector>

class wxCheckListBox;

/// Asks which scripts of an object or agent file to open. At first all are chosen.
class ContainerScriptDialog : public wxDialog
{
public:
    ContainerScriptDialog(wxWindow* parent, const wxString& fileName, std::span<const ContainerScript> scripts);

    /// The positions of the chosen scripts.
    std::vector<int> GetChoice() const;

private:
    void OnKeyDown(wxKeyEvent& event);
    void CheckAll(bool check);

    wxCheckListBox* m_list;
};
