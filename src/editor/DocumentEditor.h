#pragma once

#include "core/FileUtil.h"
#include "core/ThemeColors.h"
#include "editor/DocumentTabs.h"
#include "editor/ScriptOwner.h"
#include "toolkit/AccessibleName.h"
#include "toolkit/PageParts.h"
#include "toolkit/SideSplitter.h"
#include "ui/DocumentBackground.h"
#include "ui/DocumentKind.h"
#include "ui/DocumentPanel.h"
#include "ui/DocumentTree.h"
#include "ui/Documents.h"
#include "ui/IAppFrame.h"

#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/msgdlg.h>
#include <wx/settings.h>
#include <wx/sizer.h>

/// The editor of a document that holds scripts and other things: a tree of all that is in it beside a page about the
/// selected item. Texts are edited in tabs of their own, which are saved with the document.
///
/// `Host` is the `DocumentPageHost` of its kind of document, `Book` the right side.
template<typename Host, typename Book>
class DocumentEditor : public DocumentPanel, public ScriptOwner, public Host
{
public:
    using Document = typename Host::Document;
    using Item = typename Host::Item;

    DocumentTree<Item>& Tree() { return *m_tree; }
    DocumentTabs<Item>& Tabs() { return m_tabs; }
    Book& Pages() { return *m_pages; }

    /// Saves under this name, with the texts of all tabs. False, with an error to show, when that fails; the error is
    /// empty when the user has cancelled.
    virtual bool SaveTo(wxString path, wxString& error) = 0;
    /// The document with the texts of all open tabs, without taking them into it. Nothing, with an error to show, when
    /// one can't be stored.
    std::optional<Document> MakeCopyWithTexts(wxString& error) const
    {
        std::optional<Document> copy = m_document;
        if (!PutTextsInto(*copy, error))
            copy.reset();
        return copy;
    }

    // DocumentPanel

    wxString GetWindowTitle() const override { return IsModified() ? GetCaption() + " *" : GetCaption(); }
    wxString GetFilePath() const override { return m_path; }
    bool Load(const wxString& path, wxString& error) override
    {
        // The file is the document's place even when only a recovery copy can be read.
        m_path = path;
        Document document;
        if (!ReadFile(path, document, error)) {
            error = wxString::Format("Failed to open %s '%s': %s", GetWord(), path, error);
            return false;
        }
        ShowDocument(std::move(document));
        ChooseGame();
        return true;
    }
    bool Recover(const AutoRecovery::RecoveryInfo& copy, wxString& error) override
    {
        Document document;
        if (!ReadFile(copy.GetDataPath(), document, error))
            return false;
        document.modified = true;
        ShowDocument(std::move(document));
        ChooseGame();
        Autosave().Adopt(copy);
        return true;
    }
    bool Save(SaveFailure& failure) override { return SaveTo(m_path, failure.text); }
    void SaveAs() override { AskAndSave(); }
    bool Reload(wxString& error) override
    {
        if (m_path.empty()) {
            error = wxString::Format("Cannot reload: %s has not been saved to disk.", GetWord());
            return false;
        }
        Document document;
        if (!ReadWatched(m_frame, m_path, [&] { return ReadFile(m_path, document, error); }))
            return false;
        ShowDocument(std::move(document));
        Autosave().OnSaved();
        return true;
    }
    bool IsModified() const override { return m_document.modified || m_tabs.HasChanges(); }
    void SetModified(bool modified) override
    {
        m_document.modified = modified;
        if (modified) {
            Autosave().OnChanged();
        } else {
            m_tabs.OnSaved();
            Autosave().OnSaved();
        }
        m_frame.OnDocumentChanged(*this);
    }
    std::optional<AutoRecovery::Content> GetRecoveryContent() override
    {
        wxString ignored;
        Document withTexts = m_document;
        PutTextsInto(withTexts, ignored); // A tab keeps by itself what the games can't store.
        std::vector<std::uint8_t> bytes;
        if (!WriteCopy(std::move(withTexts), bytes))
            return std::nullopt;
        return AutoRecovery::Content{.bytes = std::string(FileUtil::AsText(bytes)),
                                     .documentPath = m_path,
                                     .displayName = GetCaption(),
                                     .kind = GetCopyKind(),
                                     .prefix = GetKind().recovery->prefix,
                                     .number = m_number};
    }
    bool PromptSaveIfModified() override
    {
        if (!IsModified())
            return true;
        const int answer = wxMessageBox(MakeSaveQuestion(), "Unsaved Changes", wxYES_NO | wxCANCEL | wxICON_QUESTION,
                                        m_frame.GetFrame());
        Autosave().SetDeclined(answer == wxNO);
        m_tabs.SetDeclined(answer == wxNO);
        if (answer != wxYES)
            return answer == wxNO;
        return m_path.empty() ? AskAndSave() : m_frame.ConfirmOverwrite(m_path) && SaveOrReport(m_path);
    }
    void CloseDependentEditors() override
    {
        m_tabs.CloseAll();
        m_pages->Refresh();
    }
    bool IsOwnerOf(const DocumentPanel& document) const override { return m_tabs.Has(document); }
    void OnActivated() override { m_pages->Refresh(); }
    void OnRemoved() override { m_tabs.CloseAll(); }
    void FocusContent() override { m_tree->SetFocus(); }
    void ApplyTheme(const ThemeColors& colours) override
    {
        SetDocumentBackground(*this, colours);
        m_pages->ApplyTheme(colours);
    }
    void ApplyEditorSettings() override { ApplyTheme(ThemeColors::Get()); }

    // ScriptOwner

    bool TakeScript(CaosEditorPanel& editor, const wxString& text, wxString& error) override
    {
        // An item that isn't there is refused.
        const Item item = m_tabs.FindPart(editor).value_or(Item());
        if (!StoreText(m_document, item, text, error))
            return false;
        if (m_document.modified)
            OnEdited();
        RefreshLabels();
        m_pages->Refresh();
        return true;
    }
    void OnScriptEdited() override { Autosave().OnChanged(); }
    void NotifyDependentClosed(CaosEditorPanel& editor) override
    {
        if (!m_tabs.Has(editor))
            return;
        m_tabs.Forget(editor);
        OnTextsChanged();
        m_pages->Refresh();
    }
    wxString GetOwnerPath() const override { return m_path; }

    // DocumentPageHost

    IAppFrame& GetFrame() override { return m_frame; }
    Document& GetDocument() override { return m_document; }
    void OnEdited() override
    {
        m_document.modified = true;
        Autosave().OnChanged();
        m_frame.OnDocumentChanged(*this);
    }
    void RefreshLabels() override
    {
        m_tree->RefreshLabels();
        m_tabs.SetTitles([this](const Item& item) { return MakeTabTitle(item); });
    }
    void RebuildTree(const Item& selection) override
    {
        m_tree->Rebuild();
        Select(selection);
        RefreshLabels();
    }
    void Select(const Item& item) override
    {
        m_tree->Select(item);
        ShowSelection();
    }
    void OpenItem(const Item& item) override
    {
        // The caller is still busy with an event of the window that loses the focus.
        CallAfter([this, item] {
            if (CaosEditorPanel* tab = m_tabs.Find(item))
                m_frame.ActivateDocument(*tab);
            else
                OpenInTab(item);
        });
    }
    const CaosEditorPanel* FindTab(const Item& item) const override { return m_tabs.Find(item); }

protected:
    /// Makes the two sides. `LayOut` has to follow once they are filled.
    DocumentEditor(wxWindow* parent, IAppFrame& frame, int number)
        : DocumentPanel(parent),
          m_frame(frame),
          m_number(number),
          m_tabs(frame, *this),
          m_splitter(new SideSplitter(this)),
          m_side(new wxPanel(m_splitter))
    {}

    static constexpr int kButtonGap = 3;

    /// The buttons stand above and below the tree, and wrap where they have no room; there may be none below. Widths
    /// are in pixels of a usual screen.
    void LayOut(wxSizer* topButtons, wxSizer* bottomButtons, int sideWidth, int leastWidth)
    {
        SetAccessibleName(*m_tree, "Contents");
        auto* rows = new wxBoxSizer(wxVERTICAL);
        rows->Add(topButtons, wxSizerFlags().Expand().Border(wxALL, FromDIP(kButtonGap)));
        rows->Add(m_tree, wxSizerFlags(1).Expand());
        if (bottomButtons)
            rows->Add(bottomButtons, wxSizerFlags().Expand().Border(wxALL, FromDIP(kButtonGap)));
        LetTabKeyFollow(*rows);
        m_side->SetSizer(rows);
        m_splitter->Split(*m_side, *m_pages, FitButtons(FromDIP(sideWidth), {topButtons, bottomButtons}),
                          FromDIP(leastWidth));
        auto* sizer = new wxBoxSizer(wxVERTICAL);
        sizer->Add(m_splitter, wxSizerFlags(1).Expand());
        SetSizer(sizer);

        ApplyTheme(ThemeColors::Get());
        BindTree();
        m_tree->ShowNewDocument();
        ShowSelection();
    }

    /// \name What sets the kinds of documents apart
    /// @{

    /// The last member of its class: when it goes, it may write a copy of all the others.
    virtual DocumentAutosave& Autosave() = 0;
    virtual bool ReadFile(const wxString& path, Document& document, wxString& error) const = 0;
    /// Makes the bytes of a recovery copy, even of a document that can't be saved yet.
    virtual bool WriteCopy(Document&& document, std::vector<std::uint8_t>& bytes) const = 0;
    virtual wxString GetCopyKind() const = 0;
    virtual wxString MakeSaveQuestion() const = 0;
    /// Asks for a file and saves there. False when the user cancels, or saving fails and was reported.
    virtual bool AskAndSave() = 0;
    /// Turns the window to a game that has such documents.
    virtual void ChooseGame() = 0;

    /// Shows the page of the selected item, and which buttons it has.
    virtual void ShowSelection() = 0;
    /// Null when there is nothing to do with an item, which needn't be the selected one.
    virtual std::unique_ptr<wxMenu> MakeItemMenu(const Item& item) = 0;
    /// Whether an item can be edited in a tab of its own.
    virtual bool CanOpen(const Item& item) const = 0;
    virtual void OpenInTab(const Item& item) = 0;
    virtual wxString MakeTabTitle(const Item& item) const = 0;
    /// Puts the text of an item into a document, which counts as modified when that changes it. False, with an error to
    /// show, when the games can't store the text or the document doesn't have the item any more.
    virtual bool StoreText(Document& document, const Item& item, const wxString& text, wxString& error) const = 0;
    /// The document is another one now, or was just saved.
    virtual void OnStored() {}
    /// @}

    /// A text that isn't in the document yet has changed, or is gone.
    void OnTextsChanged()
    {
        // The recovery copy may have a text that the user has just rejected.
        if (IsModified())
            Autosave().OnChanged();
        else
            Autosave().OnSaved();
        m_frame.OnDocumentChanged(*this);
    }
    /// Shows a whole new content.
    void ShowDocument(Document&& document)
    {
        m_document = std::move(document);
        OnStored();
        m_tree->Rebuild();
        ShowSelection();
        m_frame.OnDocumentChanged(*this);
    }
    /// The document was written to this file with all texts.
    void TakeSaved(const wxString& path, Document&& document)
    {
        m_path = path;
        m_document = std::move(document);
        OnStored();
        SetModified(false);
        RefreshLabels();
    }
    bool SaveOrReport(const wxString& path)
    {
        wxString error;
        if (SaveTo(path, error))
            return true;
        if (!error.empty())
            wxMessageBox(error, "Save Failed", wxOK | wxICON_ERROR, m_frame.GetFrame());
        return false;
    }

    IAppFrame& m_frame;
    const int m_number;
    wxString m_path; ///< empty until the document is saved
    Document m_document;
    DocumentTabs<Item> m_tabs;
    SideSplitter* m_splitter; ///< the parent of the pages
    wxWindow* m_side;         ///< the parent of the tree and its buttons
    DocumentTree<Item>* m_tree = nullptr;
    Book* m_pages = nullptr;

private:
    /// Widens a side so that a row of its buttons needn't wrap, if only a little is missing.
    int FitButtons(int width, std::initializer_list<wxSizer*> rows) const
    {
        int fitting = width;
        for (const wxSizer* row : rows) {
            if (!row)
                continue;
            int needed = 2 * FromDIP(kButtonGap);
            for (wxSizerItem* button : row->GetChildren())
                needed += button->CalcMin().x;
            if (needed <= width * 4 / 3)
                fitting = std::max(fitting, needed);
        }
        return fitting;
    }
    const char* GetWord() const { return GetKind().word; }

    /// False, with an error to show, when a text can't be stored; the copy lacks just that one.
    bool PutTextsInto(Document& copy, wxString& error) const
    {
        return m_tabs.TakeTexts([this, &copy](const Item& item, const wxString& text,
                                              wxString& reason) { return StoreText(copy, item, text, reason); },
                                error);
    }

    void BindTree()
    {
        // The page that comes up may ask a question, for which the tree must have finished the click.
        m_tree->Bind(wxEVT_TREE_SEL_CHANGED, [this](wxTreeEvent&) { CallAfter([this] { ShowSelection(); }); });
        // The tree would fold the item a second time if the event went on.
        m_tree->Bind(wxEVT_TREE_ITEM_ACTIVATED, [this](wxTreeEvent& event) {
            const std::optional<Item> item = m_tree->GetItem(event.GetItem());
            if (item && CanOpen(*item))
                OpenItem(*item);
            else if (item && m_tree->ItemHasChildren(event.GetItem()))
                m_tree->Toggle(event.GetItem());
        });
        m_tree->Bind(wxEVT_TREE_ITEM_MENU, [this](wxTreeEvent& event) {
            const std::optional<Item> item = m_tree->GetItem(event.GetItem());
            const std::unique_ptr<wxMenu> menu = item ? MakeItemMenu(*item) : nullptr;
            if (menu)
                m_tree->PopupMenu(menu.get(), event.GetPoint());
        });
    }
};
