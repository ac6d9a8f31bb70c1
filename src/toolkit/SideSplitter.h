#pragma once

#include <wx/splitter.h>

/// A list or a tree on the left, and beside it the page of what is selected there. The side keeps the width that the
/// user gave it while there is room. Where there isn't, as beside a docked pane, it gives way to the page.
class SideSplitter : public wxSplitterWindow
{
public:
    explicit SideSplitter(wxWindow* parent);

    /// Shows both, which are children of this window. The least width is for either of them.
    void Split(wxWindow& side, wxWindow& page, int sideWidth, int leastWidth);

private:
    int m_sideWidth = 0; ///< as the user wants it
};
