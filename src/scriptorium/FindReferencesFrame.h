#pragma once

#include "scriptorium/ScriptResultsWindow.h"

class wxNotebook;

/// Lists the lines in all scripts that name a classifier, and the scripts that agents of that classifier have.
class FindReferencesFrame : public ScriptResultsWindow
{
public:
    FindReferencesFrame(IAppFrame& frame, ScriptCache& cache);

    /// 0 can stand for any number; see "Include Wildcards".
    void SearchForClassifier(int family, int genus, int species);
    void ShowPage(FindReferencesTab page);

protected:
    void OnSearchButton() override;
    ScriptMatcher MakeMatcher(std::shared_ptr<const CAOSSyntax> syntax) override;
    std::vector<SearchResultList*> GetLists() override { return {m_references, m_scripts}; }
    void AddResults(std::vector<ScriptSearchResult> results) override;
    wxString Summarize(const ScriptSearchOutcome& outcome, bool isFetched) override;

private:
    int m_family = 0;
    int m_genus = 0;
    int m_species = 0;

    wxStaticText* m_header;
    wxNotebook* m_pages;
    SearchResultList* m_references;
    SearchResultList* m_scripts;
    wxCheckBox* m_withWildcards;
};
