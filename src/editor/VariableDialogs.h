#pragma once

#include "caos/VariableDescriptions.h"

#include <wx/dialog.h>

#include <span>
#include <string>
#include <vector>

class wxCheckBox;
class wxCheckListBox;
class wxTextCtrl;

/// Asks for the name and the description of a numbered variable.
class EditVariableDialog : public wxDialog
{
public:
    EditVariableDialog(wxWindow* parent, const VariableDescriptions::VarMeta& meta);

    std::string GetChunkName() const;
    std::string GetDescription() const;

private:
    wxTextCtrl* m_name;
    wxTextCtrl* m_description;
};

/// Asks which handwritten descriptions to turn into metadata.
class ConvertCommentsDialog : public wxDialog
{
public:
    ConvertCommentsDialog(wxWindow* parent, std::vector<VariableDescriptions::Definition> definitions);

    std::vector<VariableDescriptions::Definition> GetChosen() const;
    /// Whether the texts are names of the variables.
    bool AreNames() const;

private:
    std::vector<VariableDescriptions::Definition> m_definitions;
    wxCheckListBox* m_list;
    wxCheckBox* m_areNames;
};
