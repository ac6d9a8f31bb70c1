#include "ui/CaosHtmlExporter.h"

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/stc/stc.h>

namespace {

/// A text control without a lexer, whose styles a test sets by hand.
class CaosHtmlExporterTest : public testing::Test
{
protected:
    CaosHtmlExporterTest()
    {
        control.SetLexer(wxSTC_LEX_NULL);
        control.StyleSetForeground(0, *wxBLACK);
        control.StyleSetBackground(0, *wxWHITE);
        control.StyleSetForeground(1, *wxRED);
        control.StyleSetForeground(2, *wxRED);
        control.StyleSetForeground(3, *wxRED);
        control.StyleSetBold(3, true);
        control.StyleSetForeground(4, *wxBLACK);
        control.StyleSetBold(4, false);
    }
    ~CaosHtmlExporterTest() override { frame.Destroy(); }

    /// What stands inside the block; one style digit for each byte.
    std::string Export(const std::string& text, const std::string& styles)
    {
        control.SetTextRaw(text.c_str());
        control.StartStyling(0);
        for (const char style : styles)
            control.SetStyling(1, style - '0');
        const std::string html = CaosHtmlExporter::BuildFragment(&control, 0, control.GetLength());
        const std::size_t start = html.find('>') + 1;
        return html.substr(start, html.rfind("</pre>") - start);
    }

    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Text");
    wxStyledTextCtrl& control = *new wxStyledTextCtrl(&frame);
};

TEST_F(CaosHtmlExporterTest, GathersTextThatLooksAlike)
{
    EXPECT_EQ(Export("a<b & \"c\"\r\n", "00000000000"), "a&lt;b &amp; \"c\"\n");
    EXPECT_EQ(Export("a b c", "10203"), "<span style=\"color:#FF0000;\">a b</span> "
                                        "<span style=\"color:#FF0000;font-weight:bold;\">c</span>");
    EXPECT_EQ(Export("a\nb\n", "1000"), "<span style=\"color:#FF0000;\">a</span>\nb\n");
    EXPECT_EQ(Export("a \n", "100"), "<span style=\"color:#FF0000;\">a</span> \n");
    EXPECT_EQ(Export("ab", "04"), "ab");
    EXPECT_EQ(Export("\xc3\xa9", "11"), "<span style=\"color:#FF0000;\">\xc3\xa9</span>");
}

TEST_F(CaosHtmlExporterTest, CarriesTheLookWithItAndNothingElse)
{
    control.StyleSetFaceName(0, "A'\">");
    control.StyleSetSize(0, 10);
    control.SetTextRaw("x");
    EXPECT_EQ(CaosHtmlExporter::BuildFragment(&control, 0, 1),
              "<pre style=\"display:inline-block;box-sizing:border-box;max-width:100%;margin:0;background:#FFFFFF;"
              "color:#000000;font-family:'A\\'&quot;&gt;',monospace;font-size:10pt;padding:12px 14px;border:1px solid "
              "#B3B3B3;border-radius:6px;line-height:1.4;overflow-x:auto;\">x</pre>");
    EXPECT_EQ(CaosHtmlExporter::BuildFragment(&control, 1, 1), "");
    EXPECT_EQ(CaosHtmlExporter::BuildFragment(nullptr, 0, 1), "");
}

} // namespace
