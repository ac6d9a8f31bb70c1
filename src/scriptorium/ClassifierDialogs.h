#pragma once

#include <wx/dialog.h>

#include <vector>

class wxTextCtrl;

/// Asks for a classifier in numbers. A blank leads on to the next field, so that "2 15 1000" can be typed as it is
/// written in scripts.
class ClassifierDialog : public wxDialog
{
public:
    // What was entered, once the dialog has ended with OK.
    int family = 0;
    int genus = 0;
    int species = 0;

    bool TransferDataFromWindow() override;

protected:
    struct Texts
    {
        wxString title;
        wxString messageTitle;
        wxString hint;
        std::vector<wxString> fields;
    };

    ClassifierDialog(wxWindow* parent, const Texts& texts);

    wxString GetText(std::size_t field) const;
    /// Says what is wrong with a field and leads there. Always false.
    bool Refuse(std::size_t field, const wxString& message);

private:
    const wxString m_messageTitle;
    std::vector<wxTextCtrl*> m_fields;
};

/// Asks for a species or one of its scripts.
class GoToClassifierDialog : public ClassifierDialog
{
public:
    explicit GoToClassifierDialog(wxWindow* parent);

    int event = -1; ///< -1 for the species

    bool TransferDataFromWindow() override;
};

/// Asks for what to find references to.
class FindReferencesDialog : public ClassifierDialog
{
public:
    explicit FindReferencesDialog(wxWindow* parent);
};
