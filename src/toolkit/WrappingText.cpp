#include "toolkit/WrappingText.h"

#include <gtk/gtk.h>

#include <memory>
#include <utility>
#include <vector>

namespace {

/// In characters. A text of many such words takes little more time than any other.
constexpr int kLongestWord = 1000;

constexpr const char* kBreakAnywhere = "break anywhere";

void GoToLineEnd(GtkTextIter& place)
{
    if (!gtk_text_iter_ends_line(&place))
        gtk_text_iter_forward_to_line_end(&place);
}

/// Whether GTK finds no place for a break within a long stretch. Not every blank is one, and not only blanks are.
bool HasLongWord(const GtkTextIter& start, const GtkTextIter& end)
{
    const int length = gtk_text_iter_get_offset(&end) - gtk_text_iter_get_offset(&start);
    if (length <= kLongestWord)
        return false;
    const std::unique_ptr<char, decltype(&g_free)> text(gtk_text_iter_get_slice(&start, &end), g_free);
    std::vector<PangoLogAttr> places(static_cast<std::size_t>(length) + 1);
    pango_get_log_attrs(text.get(), -1, -1, pango_language_get_default(), places.data(), length + 1);
    int wordStart = 0;
    for (int i = 0; i < length; ++i) {
        if (places[static_cast<std::size_t>(i)].is_line_break)
            wordStart = i;
        if (i - wordStart >= kLongestWord)
            return true;
    }
    return false;
}

/// Paints a field's hint where its text would begin.
void PaintHint(GtkTextView* view, cairo_t* canvas, const wxString& hint)
{
    GtkTextIter start;
    gtk_text_buffer_get_start_iter(gtk_text_view_get_buffer(view), &start);
    GdkRectangle place;
    gtk_text_view_get_iter_location(view, &start, &place);
    int x = 0;
    int y = 0;
    gtk_text_view_buffer_to_window_coords(view, GTK_TEXT_WINDOW_WIDGET, place.x, place.y, &x, &y);

    GtkWidget* widget = GTK_WIDGET(view);
    PangoLayout* text = gtk_widget_create_pango_layout(widget, hint.utf8_str());
    pango_layout_set_width(text, (gtk_widget_get_allocated_width(widget) - 2 * x) * PANGO_SCALE);
    GdkRGBA colour;
    gtk_style_context_get_color(gtk_widget_get_style_context(widget), GTK_STATE_FLAG_NORMAL, &colour);
    colour.alpha *= 0.5;
    gdk_cairo_set_source_rgba(canvas, &colour);
    cairo_move_to(canvas, x, y);
    pango_cairo_show_layout(canvas, text);
    g_object_unref(text);
}

} // namespace

WrappingText::WrappingText(wxWindow* parent, long style)
    : wxTextCtrl(parent, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize, wxTE_MULTILINE | style)
{
    GtkWidget* view = gtk_bin_get_child(GTK_BIN(GetHandle()));
    // The field may get its text before its sizer gives it a size, and would then break it after each letter.
    GtkAllocation room = {0, 0, 400, 100};
    gtk_widget_get_preferred_size(view, nullptr, nullptr);
    gtk_widget_size_allocate(view, &room);

    GtkTextBuffer* buffer = gtk_text_view_get_buffer(GTK_TEXT_VIEW(view));
    gtk_text_buffer_create_tag(buffer, kBreakAnywhere, "wrap-mode", GTK_WRAP_CHAR, nullptr);
    GtkTextIter start;
    gtk_text_buffer_get_start_iter(buffer, &start);
    m_changeStart = gtk_text_buffer_create_mark(buffer, nullptr, &start, true);
    m_changeEnd = gtk_text_buffer_create_mark(buffer, nullptr, &start, false);

    using Field = WrappingText;
    const auto beforeInsertion = [](GtkTextBuffer*, GtkTextIter* place, char*, int, Field* field) {
        field->NoteChange(*place, *place);
        field->m_insertions.push_back({place, field->m_changes});
    };
    const auto beforeDeletion = [](GtkTextBuffer*, GtkTextIter* from, GtkTextIter* to, Field* field) {
        field->NoteChange(*from, *to);
    };
    // GTK lays the text out only after these handlers.
    const auto afterInsertion = [](GtkTextBuffer*, GtkTextIter*, char*, int, Field* field) {
        field->m_insertions.pop_back();
        field->ChooseBreaks();
    };
    const auto afterChange = [](GtkTextBuffer*, Field* field) { field->MendInsertion(); };
    const auto afterDeletion = [](GtkTextBuffer*, GtkTextIter*, GtkTextIter*, Field* field) { field->ChooseBreaks(); };
    const auto beforeAction = [](GtkTextBuffer*, Field* field) { field->m_isUserChanging = true; };
    const auto afterAction = [](GtkTextBuffer*, Field* field) {
        field->m_isUserChanging = false;
        if (std::exchange(field->m_hasUserChanged, false))
            field->SendTextUpdatedEvent();
    };
    g_signal_connect(buffer, "begin-user-action", G_CALLBACK(+beforeAction), this);
    g_signal_connect(buffer, "end-user-action", G_CALLBACK(+afterAction), this);
    g_signal_connect(buffer, "insert-text", G_CALLBACK(+beforeInsertion), this);
    g_signal_connect(buffer, "delete-range", G_CALLBACK(+beforeDeletion), this);
    g_signal_connect_after(buffer, "changed", G_CALLBACK(+afterChange), this);
    g_signal_connect_after(buffer, "insert-text", G_CALLBACK(+afterInsertion), this);
    g_signal_connect_after(buffer, "delete-range", G_CALLBACK(+afterDeletion), this);
}

bool WrappingText::SetHint(const wxString& hint)
{
    GtkWidget* view = gtk_bin_get_child(GTK_BIN(GetHandle()));
    if (m_hint.empty()) {
        const auto afterPainting = [](GtkTextView* view, cairo_t* canvas, WrappingText* field) -> gboolean {
            if (field->IsEmpty())
                PaintHint(view, canvas, field->m_hint);
            return false;
        };
        g_signal_connect_after(view, "draw", G_CALLBACK(+afterPainting), this);
        g_signal_connect_swapped(gtk_text_view_get_buffer(GTK_TEXT_VIEW(view)), "changed",
                                 G_CALLBACK(gtk_widget_queue_draw), view);
    }
    m_hint = hint;
    atk_object_set_description(gtk_widget_get_accessible(view), hint.utf8_str());
    return true;
}

bool WrappingText::TryBefore(wxEvent& event)
{
    if (!m_isUserChanging || event.GetEventType() != wxEVT_TEXT || event.GetEventObject() != this)
        return wxTextCtrl::TryBefore(event);
    m_hasUserChanged = true;
    return true;
}

void WrappingText::NoteChange(const GtkTextIter& start, const GtkTextIter& end)
{
    GtkTextBuffer* buffer = gtk_text_iter_get_buffer(&start);
    GtkTextIter changeStart;
    GtkTextIter changeEnd;
    gtk_text_buffer_get_iter_at_mark(buffer, &changeStart, m_changeStart);
    gtk_text_buffer_get_iter_at_mark(buffer, &changeEnd, m_changeEnd);
    if (!m_hasChanged || gtk_text_iter_compare(&start, &changeStart) < 0)
        gtk_text_buffer_move_mark(buffer, m_changeStart, &start);
    if (!m_hasChanged || gtk_text_iter_compare(&end, &changeEnd) > 0)
        gtk_text_buffer_move_mark(buffer, m_changeEnd, &end);
    m_hasChanged = true;
    ++m_changes;
}

void WrappingText::MendInsertion()
{
    if (m_insertions.empty() || m_insertions.back().change == m_changes)
        return;
    GtkTextBuffer* buffer = gtk_text_mark_get_buffer(m_changeStart);
    gtk_text_buffer_get_iter_at_mark(buffer, m_insertions.back().place, gtk_text_buffer_get_insert(buffer));
}

void WrappingText::ChooseBreaks()
{
    if (!std::exchange(m_hasChanged, false))
        return;
    GtkTextBuffer* buffer = gtk_text_mark_get_buffer(m_changeStart);
    GtkTextIter line;
    GtkTextIter end;
    gtk_text_buffer_get_iter_at_mark(buffer, &line, m_changeStart);
    gtk_text_buffer_get_iter_at_mark(buffer, &end, m_changeEnd);
    gtk_text_iter_set_line_offset(&line, 0);
    GoToLineEnd(end);
    gtk_text_buffer_remove_tag_by_name(buffer, kBreakAnywhere, &line, &end);
    do {
        GtkTextIter lineEnd = line;
        GoToLineEnd(lineEnd);
        if (HasLongWord(line, lineEnd))
            gtk_text_buffer_apply_tag_by_name(buffer, kBreakAnywhere, &line, &lineEnd);
    } while (gtk_text_iter_forward_line(&line) && gtk_text_iter_compare(&line, &end) < 0);
}
