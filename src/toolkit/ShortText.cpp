#include "toolkit/ShortText.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <numeric>
#include <string>
#include <vector>

namespace {

constexpr int kMostLines = 30;

/// Where the line after the last one that is shown begins, or the end.
std::size_t FindEnd(const wxString& text)
{
    std::size_t end = 0;
    for (int line = 0; line < kMostLines && end < text.length(); ++line)
        end = std::min(text.find('\n', end), text.length() - 1) + 1;
    return end;
}

/// The lines into which GTK breaks a message, and how high they are together. GTK would give a long word a line as
/// long, and a window as wide; here the word goes on in the next line.
std::vector<std::string> BreakIntoLines(const std::string& text, int& height)
{
    constexpr int kMostLetters = 60;
    GtkWidget* label = gtk_label_new(nullptr);
    g_object_ref_sink(label);
    PangoLayout* layout = gtk_widget_create_pango_layout(label, text.c_str());
    PangoFontMetrics* font = pango_context_get_metrics(pango_layout_get_context(layout), nullptr, nullptr);
    pango_layout_set_width(layout, kMostLetters * std::max(pango_font_metrics_get_approximate_char_width(font),
                                                           pango_font_metrics_get_approximate_digit_width(font)));
    pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
    pango_layout_get_pixel_size(layout, nullptr, &height);

    std::vector<std::string> lines;
    std::size_t start = 0;
    const PangoLogAttr* places = pango_layout_get_log_attrs_readonly(layout, nullptr);
    for (const GSList* rest = pango_layout_get_lines_readonly(layout)->next; rest; rest = rest->next) {
        const auto* next = static_cast<const PangoLayoutLine*>(rest->data);
        const auto end = static_cast<std::size_t>(next->start_index);
        lines.push_back(text.substr(start, end - start));
        if (!next->is_paragraph_start && !places[g_utf8_strlen(text.c_str(), next->start_index)].is_line_break)
            lines.back() += '\n';
        start = end;
    }
    lines.push_back(text.substr(start));
    pango_font_metrics_unref(font);
    g_object_unref(layout);
    g_object_unref(label);
    return lines;
}

} // namespace

wxString ShortText(const wxString& text, std::size_t mostCharacters)
{
    const std::size_t end = std::min(FindEnd(text), mostCharacters);
    return end < text.length() ? text.Left(end) + " ..." : text;
}

wxString ShortMessage(const wxString& message, int screenHeight)
{
    constexpr std::size_t kMostAtEachEnd = 10'000; // More never fits, and GTK needs seconds for it.
    constexpr int kOtherParts = 130;               // The title, the buttons and the margins are at most as high.
    constexpr char kLeftOut[] = "...\n";

    const bool isHuge = message.length() > 2 * kMostAtEachEnd;
    const wxString text = isHuge ? message.Left(kMostAtEachEnd) + kLeftOut + message.Right(kMostAtEachEnd) : message;
    int height = 0;
    std::vector<std::string> lines = BreakIntoLines(text.utf8_string(), height);
    const auto count = static_cast<int>(lines.size());
    const int room = std::max((screenHeight - kOtherParts) * count / height, 3);
    if (count > room) {
        const auto middle = lines.begin() + room / 2;
        std::string& before = *(middle - 1);
        before.erase(before.find_last_not_of(" \n") + 1); // A blank before the end of a line needs room as well.
        before += '\n';
        *middle = kLeftOut;
        lines.erase(middle + 1, lines.end() - (room - 1) / 2);
    }
    return wxString::FromUTF8(std::accumulate(lines.begin(), lines.end(), std::string()));
}
