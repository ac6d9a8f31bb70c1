#pragma once

#include "editor/CaosEditorPanel.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"

#include <wx/frame.h>

#include <algorithm>

/// A main window that holds script editors and nothing else.
class EditorAppFrame : public FakeAppFrame
{
public:
    EditorAppFrame()
    {
        frame = new wxFrame(nullptr, wxID_ANY, "Editors", wxDefaultPosition, wxSize(600, 400));
        frame->Show();
        HandlePendingEvents();
    }
    ~EditorAppFrame() override
    {
        frame->DestroyChildren();
        frame->Destroy();
    }

    std::vector<DocumentPanel*> GetDocuments() const override { return {editors.begin(), editors.end()}; }
    DocumentPanel* GetActiveDocument() const override { return activeEditor; }
    CaosEditorPanel* CreateNewEditor(const wxString& title, bool) override
    {
        activeEditor = new CaosEditorPanel(frame, *this, m_created++);
        activeEditor->SetTitle(title);
        editors.push_back(activeEditor);
        return activeEditor;
    }
    void RemoveEditor(CaosEditorPanel* editor) override
    {
        std::erase(editors, editor);
        activeEditor = editors.empty() ? nullptr : editors.back();
        delete editor;
    }
    CaosEditorPanel* ActivateEditorByPath(const wxString& path) override
    {
        const auto found = std::ranges::find(editors, path, &CaosEditorPanel::GetFilePath);
        return found == editors.end() ? nullptr : activeEditor = *found;
    }

private:
    int m_created = 0;
};
