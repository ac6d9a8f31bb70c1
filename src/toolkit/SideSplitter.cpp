#include "toolkit/SideSplitter.h"

#include <algorithm>

namespace {

constexpr int kLeastSideWidth = 60; ///< where there is no room for the page otherwise

} // namespace

SideSplitter::SideSplitter(wxWindow* parent)
    : wxSplitterWindow(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxSP_LIVE_UPDATE | wxSP_3DSASH)
{
    SetMinimumPaneSize(FromDIP(kLeastSideWidth));
    Bind(wxEVT_SPLITTER_SASH_POS_CHANGING, [this](wxSplitterEvent& event) {
        event.Skip();
        m_sideWidth = event.GetSashPosition();
    });
    Bind(wxEVT_SPLITTER_SASH_POS_RESIZE, [this](wxSplitterEvent& event) {
        const int room = GetClientSize().x - GetWindow2()->GetMinWidth() - GetSashSize();
        event.SetSashPosition(std::max(std::min(m_sideWidth, room), GetMinimumPaneSize()));
    });
}

void SideSplitter::Split(wxWindow& side, wxWindow& page, int sideWidth, int leastWidth)
{
    // wxWidgets looks at the page's least width last, so that one wins.
    for (wxWindow* part : {&side, &page})
        part->SetMinSize(wxSize(leastWidth, -1));
    m_sideWidth = sideWidth;
    SplitVertically(&side, &page, m_sideWidth);
}
