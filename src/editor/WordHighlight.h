#pragma once

#include <string>

class wxStyledTextCtrl;

/// Marks every place where the word stands that the user double-clicked.
class WordHighlight
{
public:
    explicit WordHighlight(wxStyledTextCtrl& control) : m_control(control) {}

    /// Marks the selected word. A selection that isn't one word changes nothing.
    void ShowSelectedWord();
    /// Takes the marks away when the word isn't selected any more.
    void OnSelectionChanged();
    void Clear();

private:
    wxStyledTextCtrl& m_control;
    std::string m_word; ///< the marked one
};
