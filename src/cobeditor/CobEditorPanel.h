#pragma once

#include "cobeditor/CobPage.h"
#include "cobeditor/CobPages.h"
#include "editor/DocumentEditor.h"

#include <map>

class CobCommands;
class wxButton;

/// The editor of an object file of Creatures 1 or 2.
///
/// What the menus and buttons do to the items of the document is in `CobCommands`.
class CobEditorPanel : public DocumentEditor<CobPageHost, CobPages>
{
public:
    /// The number tells the object editors of one window apart.
    CobEditorPanel(wxWindow* parent, IAppFrame& frame, int number);
    ~CobEditorPanel() override;

    CobCommands& Commands() { return *m_commands; }

    /// Starts with one agent.
    void NewDocument(CobDocument::Version version);
    bool SaveTo(wxString path, wxString& error) override;

    // DocumentPanel

    const DocumentKind& GetKind() const override;
    wxString GetCaption() const override;
    wxString GetWindowTitle() const override;
    bool IsInTabMenu() const override { return true; }

    // ScriptOwner

    bool TakeScript(CaosEditorPanel& editor, const wxString& text, wxString& error) override;

    // CobPageHost

    wxString GetFilePath() const override { return m_path; }
    void RebuildTree(const CobItem& selection) override;
    std::optional<int> AddRequiredFile(int agent) override;
    void AddEmbeddedFile() override;
    void RemoveFile(const CobItem& file) override;

private:
    wxSizer* MakeButtons();

    // DocumentEditor

    DocumentAutosave& Autosave() override { return m_autosave; }
    bool ReadFile(const wxString& path, CobDocument& document, wxString& error) const override;
    bool WriteCopy(CobDocument&& document, std::vector<std::uint8_t>& bytes) const override;
    wxString GetCopyKind() const override;
    wxString MakeSaveQuestion() const override;
    bool AskAndSave() override;
    void ChooseGame() override;
    void ShowSelection() override;
    std::unique_ptr<wxMenu> MakeItemMenu(const CobItem& item) override;
    bool CanOpen(const CobItem& item) const override { return item.IsScript(); }
    void OpenInTab(const CobItem& item) override;
    wxString MakeTabTitle(const CobItem& item) const override;
    bool StoreText(CobDocument& document, const CobItem& item, const wxString& text, wxString& error) const override;
    void OnStored() override { m_storedScripts.clear(); }

    /// The scripts that tabs have replaced, as the file has them. When a user takes a change back, the file gets the
    /// same bytes again.
    std::map<CobItem, std::string> m_storedScripts;
    wxButton* m_removeButton = nullptr;
    std::unique_ptr<CobCommands> m_commands;
    DocumentAutosave m_autosave;
};
