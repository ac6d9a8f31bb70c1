#include "ui/TextFields.h"

#include "ui/Shortcuts.h"

#include <gtk/gtk.h>
#include <wx/app.h>
#include <wx/spinctrl.h>
#include <wx/textentry.h>
#include <wx/window.h>

#include <algorithm>
#include <cwctype>
#include <numeric>
#include <optional>
#include <string_view>
#include <utility>

namespace {

using Change = TextFieldHistory::Change;

constexpr int kLongLine = 1'000;
constexpr std::size_t kMostLetters = 2'000'000; ///< that a history keeps
constexpr std::size_t kLettersForStep = 50;     ///< for the room that each step needs in addition

int CountLettersInLine(GtkWidget* field)
{
    if (GTK_IS_ENTRY(field))
        return gtk_entry_get_text_length(GTK_ENTRY(field));
    GtkTextBuffer* text = gtk_text_view_get_buffer(GTK_TEXT_VIEW(field));
    GtkTextIter caret;
    gtk_text_buffer_get_iter_at_mark(text, &caret, gtk_text_buffer_get_insert(text));
    return gtk_text_iter_get_chars_in_line(&caret);
}

/// Moves the caret by the letters of the text in a long line. GTK looks for the next one on the screen, which takes a
/// quarter of a minute in a line of 28,000. Only where a text goes from right to left does that differ.
void MoveCaret(GtkWidget* field, GtkMovementStep step, int count, gboolean selects)
{
    if (step == GTK_MOVEMENT_VISUAL_POSITIONS && count != 0 && CountLettersInLine(field) > kLongLine)
        step = GTK_MOVEMENT_LOGICAL_POSITIONS;
    g_signal_chain_from_overridden_handler(field, step, count, selects);
}

bool IsField(const wxWindow* window)
{
    return dynamic_cast<const wxSpinCtrl*>(window) || dynamic_cast<const wxTextEntry*>(window);
}

/// What stands in a text field; nothing when the window isn't one to type into.
std::optional<std::wstring> ReadField(const wxWindow* window)
{
    if (const auto* number = dynamic_cast<const wxSpinCtrl*>(window))
        return number->GetTextValue().ToStdWstring();
    const auto* field = dynamic_cast<const wxTextEntry*>(window);
    return field && field->IsEditable() ? std::optional(field->GetValue().ToStdWstring()) : std::nullopt;
}

Change Compare(std::wstring_view before, std::wstring_view after)
{
    const auto start = static_cast<std::size_t>(std::ranges::mismatch(before, after).in1 - before.begin());
    before.remove_prefix(start);
    after.remove_prefix(start);
    const auto [end, newEnd] = std::mismatch(before.rbegin(), before.rend(), after.rbegin(), after.rend());
    const auto rest = static_cast<std::size_t>(end - before.rbegin());
    before.remove_suffix(rest);
    after.remove_suffix(rest);
    return {start, std::wstring(before), std::wstring(after), (after.empty() ? before : after).size() == 1};
}

/// Puts the text that a change had before in place of the one that came. The field's user hears of it once.
void TakeBack(const Change& change, wxWindow& window)
{
    const auto start = static_cast<long>(change.start);
    const auto end = static_cast<long>(change.start + change.after.size());
    if (auto* number = dynamic_cast<wxSpinCtrl*>(&window)) {
        wxString text = number->GetTextValue();
        text.replace(change.start, change.after.size(), change.before);
        gtk_entry_set_text(GTK_ENTRY(number->GetHandle()), text.utf8_str());
        gtk_editable_set_position(GTK_EDITABLE(number->GetHandle()), -1);
    } else if (auto* field = dynamic_cast<wxTextEntry*>(&window); field && !change.before.empty()) {
        field->Replace(start, end, change.before);
    } else if (field) {
        field->Remove(start, end);
        field->SetInsertionPoint(start);
    }
}

/// Adds one more letter to a word that is being typed, or to what is being deleted letter by letter. False when the
/// change is a step of its own.
bool Continue(Change& step, const Change& change)
{
    if (!step.isLetter || !change.isLetter)
        return false;
    const bool isTyping = !step.after.empty() && change.before.empty();
    const bool isNewWord = isTyping && std::iswspace(step.after.back()) && !std::iswspace(change.after[0]);
    if (isTyping && !isNewWord && change.start == step.start + step.after.size()) {
        step.after += change.after;
        return true;
    }
    const bool isDeleting = step.after.empty() && change.after.empty();
    if (isDeleting && change.start == step.start) {
        step.before += change.before;
        return true;
    }
    if (isDeleting && change.start + 1 == step.start) {
        step = {change.start, change.before + step.before, {}, true};
        return true;
    }
    return false;
}

/// The command that the user has these keys for, even where no menu has it; others aren't looked for.
int FindCommand(const wxKeyEvent& event)
{
    std::vector<wxAcceleratorEntry> keys = Shortcuts::ExtraKeys();
    for (const int command : {wxID_UNDO, wxID_REDO}) {
        if (const auto own = Shortcuts::Parse(Shortcuts::Accelerator(command), command))
            keys.push_back(*own);
    }
    return wxAcceleratorTable(static_cast<int>(keys.size()), keys.data()).GetCommand(event);
}

TextFieldHistory* g_history = nullptr;

} // namespace

TextFieldHistory::TextFieldHistory()
{
    g_history = this;
    wxEvtHandler::AddFilter(this);
    const auto note = [](GSignalInvocationHint*, guint, const GValue*, gpointer flag) -> gboolean {
        return *static_cast<bool*>(flag) = true;
    };
    g_type_default_interface_ref(GTK_TYPE_EDITABLE);
    g_type_class_ref(GTK_TYPE_TEXT_BUFFER);
    for (const GType type : {GTK_TYPE_EDITABLE, GTK_TYPE_TEXT_BUFFER}) {
        const unsigned signal = g_signal_lookup("changed", type);
        m_hooks.emplace_back(signal, g_signal_add_emission_hook(signal, 0, note, &m_isAnyChanged, nullptr));
    }
}

TextFieldHistory::~TextFieldHistory()
{
    for (const auto& [signal, hook] : m_hooks)
        g_signal_remove_emission_hook(signal, hook);
    wxEvtHandler::RemoveFilter(this);
    g_history = nullptr;
}

int TextFieldHistory::FilterEvent(wxEvent& event)
{
    const wxEventType type = event.GetEventType();
    const bool isKey = type == wxEVT_KEY_DOWN;
    if (type == wxEVT_TEXT && event.GetEventObject() == m_field) {
        m_isChanging = true;
    } else if (type == wxEVT_IDLE && event.GetEventObject() == wxTheApp) {
        Follow(m_field);
    } else if (isKey || type == wxEVT_SET_FOCUS) {
        Follow(dynamic_cast<wxWindow*>(event.GetEventObject()));
    }
    // Keys that go into a script needn't wait until all shortcuts are read.
    const int command = isKey && IsField(m_field) ? FindCommand(static_cast<wxKeyEvent&>(event)) : wxID_NONE;
    const bool isDone = (command == wxID_UNDO && Undo()) || (command == wxID_REDO && Redo());
    return isDone ? Event_Processed : Event_Skip;
}

void TextFieldHistory::Follow(wxWindow* window)
{
    if (window != m_field)
        return BeginAnew(window);
    const bool isChanged = std::exchange(m_isChanging, false);
    if (!std::exchange(m_isAnyChanged, false))
        return; // Nobody reads a long text for each event.
    const std::wstring text = ReadField(window).value_or(std::wstring());
    if (text != m_text && isChanged)
        NoteChange(text);
    else if (text != m_text)
        BeginAnew(window);
}

void TextFieldHistory::BeginAnew(wxWindow* window)
{
    m_field = window;
    m_text = ReadField(window).value_or(std::wstring());
    m_isChanging = false;
    m_isAnyChanged = false;
    m_done.clear();
    m_undone.clear();
}

void TextFieldHistory::NoteChange(const std::wstring& text)
{
    Change change = Compare(m_text, text);
    m_text = text;
    m_undone.clear();
    if (m_done.empty() || !Continue(m_done.back(), change))
        m_done.push_back(std::move(change));
    const auto add = [](std::size_t sum, const Change& step) {
        return sum + step.before.size() + step.after.size() + kLettersForStep;
    };
    while (m_done.size() > 1 && std::accumulate(m_done.begin(), m_done.end(), std::size_t(0), add) > kMostLetters)
        m_done.erase(m_done.begin());
}

bool TextFieldHistory::Step(std::vector<Change>& from, std::vector<Change>& to)
{
    wxWindow* field = wxWindow::FindFocus();
    if (!ReadField(field))
        return false;
    Follow(field);
    if (from.empty())
        return true;
    const Change change = std::move(from.back());
    from.pop_back();
    to.push_back({change.start, change.after, change.before, false});
    m_text.replace(change.start, change.after.size(), change.before);
    TakeBack(change, *field);
    return true;
}

bool UndoInField()
{
    return g_history && g_history->Undo();
}

bool RedoInField()
{
    return g_history && g_history->Redo();
}

void ForgetFieldChanges()
{
    if (g_history)
        g_history->BeginAnew();
}

void SpeedUpArrowKeys()
{
    for (const GType type : {GTK_TYPE_ENTRY, GTK_TYPE_TEXT_VIEW}) {
        g_type_class_ref(type);
        g_signal_override_class_handler("move-cursor", type, G_CALLBACK(&MoveCaret));
    }
}
