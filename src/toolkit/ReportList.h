#pragma once

#include <wx/listctrl.h>

#include <functional>
#include <vector>

/// A list in columns, of which one row can be selected. The columns fit the desktop's font.
class ReportList : public wxListCtrl
{
public:
    struct Column
    {
        wxString title;
        int width; ///< in pixels, for a font of usual size
        wxListColumnFormat alignment = wxLIST_FORMAT_LEFT;
    };
    /// Compares what two rows stand for: less than 0 when the first belongs above the second.
    using Compare = std::function<int(long one, long other, int column)>;

    /// `style` is for `wxLC_VIRTUAL`.
    ReportList(wxWindow* parent, const std::vector<Column>& columns, long style = 0);

    /// Adds a row at the end. `item` says what the row stands for: a number of its own, such as an index, that stays
    /// with it.
    void AddRow(const std::vector<wxString>& texts, long item);

    /// Whether the first row is selected when the keyboard comes to a list without a selection. Otherwise the arrow
    /// keys and the space bar begin with the row that the keyboard is on.
    bool selectsFirstRow = true;

    /// -1 when no row is selected.
    long GetSelectedRow() const { return GetNextItem(-1, wxLIST_NEXT_ALL, wxLIST_STATE_SELECTED); }
    void SelectRow(long row);

    /// Lets a click on a title sort by that column, and a second one turn the order round.
    void SortWith(Compare compare);

    /// Puts new rows in their places. Rows that are alike keep their order. Until the user has chosen a column, nothing
    /// happens.
    virtual void Sort();

protected:
    bool TryBefore(wxEvent& event) override;
    /// Compares by the column and in the direction that the user chose; 0 while there is none.
    int CompareByChoice(long one, long other) const;

private:
    Compare m_compare;
};
