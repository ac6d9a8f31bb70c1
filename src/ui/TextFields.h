#pragma once

// What holds for all text fields of the program, in dialogs too.

#include <wx/eventfilter.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include <string>
#include <utility>
#include <vector>

/// Lets the user take back what was typed into a text field, with the keys that the user has for that; GTK 3 can't. It
/// follows the field that has the keyboard. The history begins anew in another field, and when the program has filled
/// the field: it may stand for something else now.
class TextFieldHistory : public wxEventFilter
{
public:
    /// One step that can be taken back.
    struct Change
    {
        std::size_t start;
        std::wstring before;
        std::wstring after;
        bool isLetter; ///< or several that were typed or deleted one by one
    };

    TextFieldHistory();
    ~TextFieldHistory() override;

    bool Undo() { return Step(m_done, m_undone); }
    bool Redo() { return Step(m_undone, m_done); }
    void BeginAnew() { BeginAnew(m_field); }

    int FilterEvent(wxEvent& event) override;

private:
    /// Looks at the field that is in use.
    void Follow(wxWindow* window);
    void BeginAnew(wxWindow* window);
    void NoteChange(const std::wstring& text);
    bool Step(std::vector<Change>& from, std::vector<Change>& to);

    wxWeakRef<wxWindow> m_field;
    std::wstring m_text;
    bool m_isChanging = false;   ///< its user has typed, and not everyone has heard of it yet
    bool m_isAnyChanged = false; ///< any field's text, by its user or the program, since `m_text` was read
    std::vector<std::pair<unsigned, unsigned long>> m_hooks; ///< on the signals that tell of such changes
    std::vector<Change> m_done;
    std::vector<Change> m_undone;
};

/// \name Takes back the last change to the text field that has the keyboard, or makes it again.
/// False when no such field has the keyboard. The field's user hears of it as of anything that is typed.
/// @{
bool UndoInField();
bool RedoInField();
/// @}

/// Lets nobody take back what was changed before. Called when the fields stand for something else, though some of them
/// may still show the same.
void ForgetFieldChanges();

/// Lets the arrow keys take no time in long lines. Called once, when GTK is there.
void SpeedUpArrowKeys();
