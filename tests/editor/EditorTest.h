/*
 * Shows a real editor panel in a frame, so that tests can work the text control as a user would.
 * The members depend on their order: the editor needs the frame and the app, and text refers into
 * the editor.
 */
#pragma once

#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/stc/stc.h>

#include <algorithm>
#include <string>
#include <vector>

/// An editor in a window, with the command table of Creatures 3.
class EditorTest : public testing::Test
{
protected:
    EditorTest()
    {
        Preferences::SetCurrent(&preferences);
        app.syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax");
        app.frame = &frame;
        ShowWindow(frame);
        frame.SendSizeEvent();
        HandlePendingEvents();
    }
    ~EditorTest() override
    {
        editor.SetModified(false);
        // The editor's windows go first, while the app and the preferences that they were given
        // still exist.
        frame.DestroyChildren();
        frame.Destroy();
        Preferences::SetCurrent(nullptr);
    }

    void Load(const wxString& content) { editor.SetContent(content, false); }

    /// What is marked with an indicator.
    std::vector<wxString> Marked(int indicator) const
    {
        std::vector<wxString> marked;
        for (int start = 0; start < text.GetLength();) {
            // Goes at least one character forward, so the loop ends even if the control reports an
            // end that isn't behind start.
            const int end = std::max(text.IndicatorEnd(indicator, start), start + 1);
            if (text.IndicatorValueAt(indicator, start))
                marked.push_back(text.GetTextRange(start, end));
            start = end;
        }
        return marked;
    }

    Preferences preferences;
    FakeAppFrame app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Editor", wxDefaultPosition, wxSize(600, 400));
    CaosEditorPanel& editor = *new CaosEditorPanel(&frame, app, 0);
    wxStyledTextCtrl& text = editor.GetTextControl();
};
