#pragma once

#include <wx/sizer.h>

#include <optional>

class wxCheckBox;
class wxComboBox;
class wxSpinCtrl;
class wxTextCtrl;

/// The input fields of a page below each other, with their labels to the left, or above them where there is little
/// width.
class FieldGrid : public wxFlexGridSizer
{
public:
    /// Adds a grid to the page's sizer, in a frame if there is a title.
    static FieldGrid& AddTo(wxWindow& page, const wxString& title = wxString());
    /// Adds a grid to a frame that also has other contents.
    static FieldGrid& AddTo(wxStaticBoxSizer& frame);

    /// The parent of fields that are made elsewhere.
    wxWindow* GetParent() const { return m_parent; }

    wxTextCtrl& AddText(const wxString& label);
    /// Text of several lines.
    wxTextCtrl& AddLongText(const wxString& label);
    /// Text that can also be chosen from a list.
    wxComboBox& AddChoosableText(const wxString& label, const wxString& toolTip);

    wxSpinCtrl& AddNumber(const wxString& label, int smallest, int largest);
    /// A box with a text of its own.
    wxCheckBox& AddCheckBox(const wxString& label, const wxString& text);

    /// A number after a box that says whether it is there.
    struct OptionalField
    {
        wxCheckBox& box;
        wxSpinCtrl& number;
    };
    OptionalField AddOptionalNumber(const wxString& label, int largest);

    /// A field that was made with `GetParent`. Screen readers know it by its label.
    void AddField(const wxString& label, wxWindow& field, bool fillsRow = true);
    /// Puts another such field beside the last one. Screen readers know it by the name.
    void AddBeside(const wxString& name, wxWindow& field);

    void PutLabelsBeside();
    /// Labels that are wider break into lines.
    void PutLabelsAbove(int width);

private:
    explicit FieldGrid(wxWindow* parent);

    void SetColumns(int count, int labelWidth);
    void AddLabel(const wxString& label);
    wxSpinCtrl& MakeNumber(const wxString& label, int smallest, int largest);

    wxWindow* m_parent;
};

/// Replaces what can be chosen and keeps what the field shows. It may send events meanwhile.
void SetChoices(wxComboBox& field, const wxArrayString& choices);

/// What is typed into a field, while it is typed, as the number in its range that it will become; nothing when that is
/// no number. Asking the control for its value would write into it.
std::optional<int> GetTypedNumber(const wxSpinCtrl& field);

/// Lets the mouse wheel scroll the page. A field for numbers or choices that happens to be under the pointer would
/// change what it holds. The fields of a grid have this.
void LeaveWheelToPage(wxWindow& field);
