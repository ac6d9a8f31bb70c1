#pragma once

#include <wx/textctrl.h>

#include <vector>

typedef struct _GtkTextIter GtkTextIter;
typedef struct _GtkTextMark GtkTextMark;

/// A text field of several lines that breaks them where the room ends: between words, and inside a word that has no
/// room on a line of its own.
///
/// GTK takes quadratic time for a very long word, and somebody's data may be one. So a line with such a word in it is
/// broken anywhere, which takes no more time than any other text. The text itself stays as it is.
///
/// What users type or paste over a selection is one change. wxWidgets would first report a text without either, and
/// code that refuses the new one would bring that back.
class WrappingText : public wxTextCtrl
{
public:
    /// The style may add to that of a field with several lines.
    explicit WrappingText(wxWindow* parent, long style = 0);

    /// wxWidgets' own hint is text in the field until somebody clicks into it, and stays when text is dropped there.
    bool SetHint(const wxString& hint) override;
    wxString GetHint() const override { return m_hint; }

protected:
    bool TryBefore(wxEvent& event) override;

private:
    void NoteChange(const GtkTextIter& start, const GtkTextIter& end);
    void ChooseBreaks();
    void MendInsertion();

    wxString m_hint;

    // What has changed since the breaks were chosen. Whoever hears of a change may make the next one at once.
    GtkTextMark* m_changeStart = nullptr;
    GtkTextMark* m_changeEnd = nullptr;
    bool m_hasChanged = false;

    /// Text that is being inserted. GTK still works with its place when everyone has heard of it.
    struct Insertion
    {
        GtkTextIter* place;
        int change;
    };
    std::vector<Insertion> m_insertions;
    int m_changes = 0;

    bool m_isUserChanging = false;
    bool m_hasUserChanged = false; ///< and nobody has heard of it yet
};
