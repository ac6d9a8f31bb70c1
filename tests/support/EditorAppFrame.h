#pragma once

#include "editor/CaosEditorPanel.h"
#include "editor/ScriptEditors.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

/// A main window that holds script editors and nothing else.
class EditorAppFrame : public FakeAppFrame
{
public:
    EditorAppFrame()
    {
        parts.documentKinds.push_back(&kScriptDocuments);
        frame = new wxFrame(nullptr, wxID_ANY, "Editors", wxDefaultPosition, wxSize(600, 400));
        ShowWindow(*frame);
        HandlePendingEvents();
    }
    ~EditorAppFrame() override
    {
        frame->DestroyChildren();
        frame->Destroy();
    }
};
