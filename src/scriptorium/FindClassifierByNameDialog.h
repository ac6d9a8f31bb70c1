#pragma once

#include "caos/ClassifierNames.h"
#include "scriptorium/ScriptCacheBuilder.h"

#include <wx/dialog.h>

#include <vector>

class ReportList;
class wxTextCtrl;

/// Lets the user find a family, genus or species by a part of its name, among those that have scripts.
class FindClassifierByNameDialog : public wxDialog
{
public:
    /// The names outlive the dialog.
    FindClassifierByNameDialog(wxWindow* parent, const ClassifierNames& names, const Classifiers& known);

    /// Once the dialog has ended with OK.
    const ClassifierNameMatch& GetChosenMatch() const { return m_chosen; }

    bool TransferDataFromWindow() override;

private:
    void ShowMatches();
    bool IsKnown(const ClassifierNameMatch& match) const;
    void UpdateButton();

    const ClassifierNames& m_names;
    const Classifiers m_known;
    std::vector<ClassifierNameMatch> m_matches;
    ClassifierNameMatch m_chosen;
    wxTextCtrl* m_search;
    ReportList* m_list;
};
