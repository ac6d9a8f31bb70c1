#include "LargeScript.h"
#include "Measure.h"
#include "caos/CAOSSyntax.h"
#include "core/ThemeColors.h"
#include "toolkit/StyledText.h"
#include "ui/CAOSLexer.h"

#include <wx/app.h>
#include <wx/frame.h>
#include <wx/stc/stc.h>

#include <cstdio>

/// Compares the colouring of a large script with the toolkit's own for C++, over the same text in the same control.
/// Needs a display.
class ColouringBenchmark : public wxApp
{
public:
    bool OnInit() override { return true; }

    int OnRun() override
    {
        const std::string script = LargeScript();
        CAOSSyntax syntax;
        if (script.empty() || !syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax")) {
            std::fputs("The sample scripts or the command table are missing.\n", stderr);
            return 1;
        }

        wxFrame frame(nullptr, wxID_ANY, "Colouring");
        wxStyledTextCtrl control(&frame);
        CAOSLexer lexer;
        control.Bind(wxEVT_STC_STYLENEEDED,
                     [&](wxStyledTextEvent& event) { lexer.StyleNeeded(control, event.GetPosition()); });
        StyledText::ReplaceBytes(control, 0, 0, script);

        const auto measure = [&] { return ShortestTime([&] { control.Colourise(0, -1); }); };
        lexer.Init(control, &syntax, ThemeColors::Get());
        const double own = measure();
        control.SetLexer(wxSTC_LEX_CPP);
        control.SetKeyWords(0, "doif else elif endi reps repe loop untl enum next subr retn gsub scrp endm setv addv");
        const double builtIn = measure();
        std::printf("CAOS %6.1f MB/s, C++ %6.1f MB/s: %.2f times as fast\n",
                    static_cast<double>(script.size()) / 1e6 / own, static_cast<double>(script.size()) / 1e6 / builtIn,
                    builtIn / own);
        return 0;
    }
};

wxIMPLEMENT_APP(ColouringBenchmark);
