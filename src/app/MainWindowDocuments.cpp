#include "app/MainWindow.h"
#include "editor/CaosEditorPanel.h"
#include "editor/NavigationPanel.h"
#include "ui/MenuBuilder.h"

#include <wx/frame.h>
#include <wx/stc/stc.h>

#include <algorithm>

namespace {

std::optional<ScriptKey> MakeKey(int family, int genus, int species, int event)
{
    return family < 0 ? std::nullopt : std::optional(ScriptKey{family, genus, species, event});
}

} // namespace

std::vector<DocumentPanel*> MainWindow::GetDocuments() const
{
    std::vector<DocumentPanel*> documents;
    for (int index = 0; DocumentPanel* document = GetDocumentAt(index); ++index)
        documents.push_back(document);
    return documents;
}

std::vector<CaosEditorPanel*> MainWindow::GetEditors() const
{
    std::vector<CaosEditorPanel*> editors;
    for (DocumentPanel* document : GetDocuments()) {
        if (auto* editor = dynamic_cast<CaosEditorPanel*>(document))
            editors.push_back(editor);
    }
    return editors;
}

bool MainWindow::Holds(const DocumentPanel* document) const
{
    return document && std::ranges::count(GetDocuments(), document) > 0;
}

CaosEditorPanel* MainWindow::CreateNewEditor(const wxString& title, bool select)
{
    CaosEditorPanel* previous = !select && IsFocusInActiveEditor() ? GetActiveEditor() : nullptr;
    auto* editor = new CaosEditorPanel(GetDocumentParent(), *this, m_editorCounter++);
    editor->SetTitle(title.empty() ? wxString::Format("Untitled %d", m_editorCounter) : title);
    AddDocument(*editor, select);
    FocusEditor(select ? editor : previous);
    RefreshWindowMenu();
    return editor;
}

CaosEditorPanel* MainWindow::CreateEditorWithContent(const wxString& title, const wxString& text, int family, int genus,
                                                     int species, int event, bool select)
{
    CaosEditorPanel* editor = CreateNewEditor(title, select);
    editor->Origin().SetKey(MakeKey(family, genus, species, event));
    editor->SetContent(text, false);
    return editor;
}

void MainWindow::RemoveEditor(CaosEditorPanel* editor)
{
    if (!Holds(editor))
        return;
    editor->LeaveOwner();
    CloseDocument(*editor);
}

CaosEditorPanel* MainWindow::GetActiveEditor()
{
    return dynamic_cast<CaosEditorPanel*>(GetActiveDocument());
}

int MainWindow::GetEditorCount() const
{
    return GetTotalWindowCount();
}

CaosEditorPanel* MainWindow::GetEditorAt(int index) const
{
    return dynamic_cast<CaosEditorPanel*>(GetDocumentAt(index));
}

CaosEditorPanel* MainWindow::ActivateEditorByClassifier(int family, int genus, int species, int event,
                                                        ScriptSourceKind kind, bool activate)
{
    for (CaosEditorPanel* editor : GetEditors()) {
        const ScriptOrigin& origin = editor->Origin();
        if (origin.key == MakeKey(family, genus, species, event) && origin.Kind() == kind) {
            if (activate)
                SelectDocument(*editor);
            return editor;
        }
    }
    return nullptr;
}

CaosEditorPanel* MainWindow::ActivateEditorByPath(const wxString& path)
{
    for (CaosEditorPanel* editor : GetEditors()) {
        if (editor->GetFilePath() == path) {
            SelectDocument(*editor);
            return editor;
        }
    }
    return nullptr;
}

void MainWindow::ActivateEditor(CaosEditorPanel* editor)
{
    if (Holds(editor))
        SelectDocument(*editor);
}

void MainWindow::NavigateToEditorLine(int editorNumber, int line)
{
    const std::vector<CaosEditorPanel*> editors = GetEditors();
    const auto found = std::ranges::find(editors, editorNumber, &CaosEditorPanel::GetNumber);
    if (found == editors.end() || line < 1)
        return;
    SelectDocument(**found);
    (*found)->GoToLine(line - 1);
}

void MainWindow::OnEditorTitleChanged(CaosEditorPanel* editor, const wxString& title)
{
    if (Holds(editor))
        SetDocumentCaption(*editor, title);
    RefreshWindowMenu();
}

int MainWindow::GetTotalWindowCount() const
{
    return static_cast<int>(GetDocuments().size());
}

wxString MainWindow::GetWindowTitleAt(int index) const
{
    const DocumentPanel* document = GetDocumentAt(index);
    return document ? document->GetWindowTitle() : wxString();
}

int MainWindow::GetActiveWindowIndex() const
{
    const std::vector<DocumentPanel*> documents = GetDocuments();
    const auto active = std::ranges::find(documents, GetActiveDocument());
    return active == documents.end() ? -1 : static_cast<int>(active - documents.begin());
}

void MainWindow::ActivateWindowAt(int index)
{
    if (DocumentPanel* document = GetDocumentAt(index))
        SelectDocument(*document);
}

void MainWindow::OnActiveDocumentChanged()
{
    DocumentPanel* document = GetActiveDocument();
    SetStatusFile(document ? document->GetStatusSource() : wxString());
    if (CaosEditorPanel* editor = GetActiveEditor()) {
        wxStyledTextCtrl& text = editor->GetTextControl();
        const int line = text.GetCurrentLine();
        SetStatusLine(line, text.GetCurrentPos() - text.PositionFromLine(line));
        FocusEditor(editor);
    } else {
        SetStatusField(3, wxString());
    }
    m_navigation->SetEditor(GetActiveEditor());
    if (document)
        document->OnActivated();
    RefreshWindowMenu();
}

void MainWindow::Later(DocumentPanel& document, std::function<void()> action)
{
    GetFrame()->CallAfter(m_guard.Wrap([this, &document, action = std::move(action)] {
        if (Holds(&document))
            action();
    }));
}

void MainWindow::RefreshWindowMenu()
{
    if (wxMenuBar* bar = GetFrame()->GetMenuBar())
        MenuBuilder::UpdateWindowMenu(bar, *this, GetActiveWindowIndex());
}

bool MainWindow::IsFocusInActiveEditor()
{
    const CaosEditorPanel* editor = GetActiveEditor();
    const wxWindow* focused = wxWindow::FindFocus();
    return editor && focused && (focused == editor || editor->IsDescendant(const_cast<wxWindow*>(focused)));
}

void MainWindow::FocusEditor(CaosEditorPanel* editor)
{
    if (!editor || editor != GetActiveEditor())
        return;
    editor->GetTextControl().SetFocus();
    // A pane or tab that is just coming up may take the focus once more.
    GetFrame()->CallAfter(m_guard.Wrap([this, editor] {
        if (editor == GetActiveEditor())
            editor->GetTextControl().SetFocus();
    }));
}
