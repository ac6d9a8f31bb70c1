#pragma once

#include "ui/CAOSLexer.h"

#include <wx/stc/stc.h>

class CommandLineSession;

/// A text control for what users write for the command line. It colours and completes the command line's own words
/// beside those of the game.
class CommandText : public wxStyledTextCtrl
{
public:
    enum class Content
    {
        Entry,       ///< anything that can be typed there
        SnippetBody, ///< CAOS with substitutions in it
    };
    CommandText(wxWindow* parent, CommandLineSession& session, Content content);

    /// Needed again when the theme, the settings or the game change.
    virtual void ApplyTheme(const ThemeColors& colours);
    /// Colours the text anew, as after a change of the snippets.
    void Restyle() { Colourise(0, -1); }

    /// Replaces the text and puts the caret at its end. The text is UTF-8.
    void SetBytes(std::string_view bytes);

    /// A command or a snippet as indented CAOS, in several lines.
    std::string LayOut(std::string_view text) const;

    /// Completes the word at the caret, as Tab does. False when there is nothing to complete.
    bool Complete();

protected:
    CommandLineSession& m_session;

private:
    void OnCharHook(wxKeyEvent& event);
    void OnKeyDown(wxKeyEvent& event);

    Content m_content;
    CAOSLexer m_lexer;
};
