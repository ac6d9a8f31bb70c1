#pragma once

#include <wx/dialog.h>

#include <string>
#include <string_view>

class CommandLineSession;
class CommandText;

/// Room for a long command. With OK its text goes back to the input.
class CommandLineEditDialog : public wxDialog
{
public:
    CommandLineEditDialog(wxWindow* parent, CommandLineSession& session, std::string_view text);

    std::string GetText() const;

private:
    void Reformat();

    CommandText* m_editor;
};
