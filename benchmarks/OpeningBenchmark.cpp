#include "LargeScript.h"
#include "Measure.h"
#include "core/GameText.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "support/FakeAppFrame.h"

#include <wx/app.h>
#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/stc/stc.h>

#include <cstdio>
#include <fstream>
#include <memory>

/// Compares opening a script of 10 MB in an editor with showing the same file in a bare text control. Needs a display.
class OpeningBenchmark : public wxApp
{
public:
    bool OnInit() override { return true; }

    int OnRun() override
    {
        FakeAppFrame app;
        Preferences preferences;
        Preferences::SetCurrent(&preferences);
        const std::string script = LargeScript(10'000'000);
        if (script.empty() || !app.syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax")) {
            std::fputs("The sample scripts or the command table are missing.\n", stderr);
            return 1;
        }
        const wxString path = wxFileName::CreateTempFileName("velk");
        std::ofstream(path.utf8_string(), std::ios::binary) << script;

        wxFrame frame(nullptr, wxID_ANY, "Opening", wxDefaultPosition, wxSize(800, 600));
        app.frame = &frame;
        frame.Show();
        const double bare = ShortestTime([&] {
            const std::unique_ptr<wxStyledTextCtrl> control(new wxStyledTextCtrl(&frame));
            control->LoadFile(path);
            Paint(*control);
        });
        const double editor = ShortestTime([&] {
            const std::unique_ptr<CaosEditorPanel> panel(new CaosEditorPanel(&frame, app, 0));
            wxString text;
            wxString error;
            ReadGameTextFile(path, text, error);
            panel->LoadFileText(text);
            Paint(*panel);
        });
        wxRemoveFile(path);
        std::printf("Editor %.0f ms, bare control %.0f ms: %.2f times as long\n", editor * 1e3, bare * 1e3,
                    editor / bare);
        Preferences::SetCurrent(nullptr);
        return 0;
    }

private:
    void Paint(wxWindow& window)
    {
        window.SetSize(window.GetParent()->GetClientSize());
        window.Update();
        Yield();
    }
};

wxIMPLEMENT_APP(OpeningBenchmark);
