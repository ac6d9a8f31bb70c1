#include "ui/CaosHtmlExporter.h"

#include "core/TextUtil.h"

#include <wx/stc/stc.h>

#include <optional>

namespace {

struct Look
{
    std::string colour;
    bool isBold = false;

    friend bool operator==(const Look&, const Look&) = default;
};

std::string ToHtml(const wxColour& colour)
{
    return colour.GetAsString(wxC2S_HTML_SYNTAX).utf8_string();
}

/// A colour between the text's background and its foreground, nearer to the first.
wxColour GetBorderColour(const wxColour& foreground, const wxColour& background)
{
    const auto mix = [](int from, int to) { return static_cast<unsigned char>(from + 0.3 * (to - from) + 0.5); };
    return {mix(background.Red(), foreground.Red()), mix(background.Green(), foreground.Green()),
            mix(background.Blue(), foreground.Blue())};
}

std::string QuoteFontName(const std::string& name)
{
    std::string quoted = "'";
    for (const char c : name) {
        if (c == '\'' || c == '\\')
            quoted += '\\';
        quoted += c;
    }
    return HtmlEscape(quoted + "'");
}

/// Puts runs of equally styled text into as few elements as their looks allow.
class RunWriter
{
public:
    explicit RunWriter(std::string& html) : m_html(html) {}

    /// No look means the look of the text around.
    void Write(const std::string& text, const std::optional<Look>& look)
    {
        if (!look && text.find_first_not_of("\t\n ") == std::string::npos) {
            m_blanks += text; // Invisible in any colour, so the next run decides where it goes.
            return;
        }
        if (look != m_look) {
            Close();
            if (look)
                m_html += "<span style=\"color:" + look->colour + (look->isBold ? ";font-weight:bold" : "") + ";\">";
            m_look = look;
        }
        WriteBlanks();
        m_html += HtmlEscape(text, false);
    }

    /// Ends an open element. Blanks between two elements stay outside both.
    void Close()
    {
        if (m_look)
            m_html += "</span>";
        m_look.reset();
        WriteBlanks();
    }

private:
    void WriteBlanks()
    {
        m_html += m_blanks;
        m_blanks.clear();
    }

    std::string& m_html;
    std::string m_blanks;
    std::optional<Look> m_look;
};

std::string OpenBlock(wxStyledTextCtrl& control)
{
    const wxColour foreground = control.StyleGetForeground(0);
    const wxColour background = control.StyleGetBackground(0);
    const std::string font = control.StyleGetFaceName(0).utf8_string();
    const int size = control.StyleGetSize(0);

    std::string html = "<pre style=\"display:inline-block;box-sizing:border-box;max-width:100%;margin:0;background:";
    html += ToHtml(background) + ";color:" + ToHtml(foreground) + ";font-family:";
    html += (font.empty() ? "" : QuoteFontName(font) + ",") + "monospace;";
    if (size > 0)
        html += "font-size:" + std::to_string(size) + "pt;";
    html += "padding:12px 14px;border:1px solid " + ToHtml(GetBorderColour(foreground, background));
    return html + ";border-radius:6px;line-height:1.4;overflow-x:auto;\">";
}

} // namespace

std::string CaosHtmlExporter::BuildFragment(wxStyledTextCtrl* control, int start, int end)
{
    if (!control || start >= end)
        return {};
    const wxMemoryBuffer styled = control->GetStyledText(start, end);
    const auto* cells = static_cast<const char*>(styled.GetData()); // each a byte of text and its style
    const std::size_t length = styled.GetDataLen() / 2;
    if (length == 0)
        return {};

    const std::string plainColour = ToHtml(control->StyleGetForeground(0));
    const auto getLook = [&](int style) -> std::optional<Look> {
        const Look look{ToHtml(control->StyleGetForeground(style)), control->StyleGetBold(style)};
        const bool isPlain = style == 0 || (!look.isBold && look.colour == plainColour);
        return isPlain ? std::nullopt : std::optional(look);
    };

    std::string html = OpenBlock(*control);
    html.reserve(2 * length + html.size() + 256);
    RunWriter writer(html);
    std::string run;
    for (std::size_t i = 0; i < length; ++i) {
        const char style = cells[2 * i + 1];
        if (cells[2 * i] != '\r')
            run += cells[2 * i];
        if (i + 1 < length && cells[2 * i + 3] == style)
            continue;
        writer.Write(run, getLook(static_cast<unsigned char>(style)));
        run.clear();
    }
    writer.Close();
    return html + "</pre>";
}

std::string CaosHtmlExporter::BuildPage(const std::string& title, const std::string& fragment)
{
    return "<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"UTF-8\">\n<title>" + HtmlEscape(title, false) +
           "</title>\n</head>\n<body>\n" + fragment + "\n</body>\n</html>\n";
}
