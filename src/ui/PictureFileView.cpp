#include "ui/PictureFileView.h"

#include "toolkit/WrappedLabel.h"
#include "ui/PictureView.h"

#include <wx/button.h>
#include <wx/sizer.h>

PictureFileView::PictureFileView(wxWindow* parent, const wxString& previous, const wxString& next) : wxPanel(parent)
{
    m_prevButton = new wxButton(this, wxID_ANY, previous);
    m_nextButton = new wxButton(this, wxID_ANY, next);
    m_frameLabel = new WrappedLabel(this);
    m_picture = new PictureView(this);
    m_prevButton->SetToolTip("Previous picture");
    m_nextButton->SetToolTip("Next picture");
    m_prevButton->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { ShowPicture(m_index - 1); });
    m_nextButton->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { ShowPicture(m_index + 1); });

    const int gap = FromDIP(4);
    auto* steps = new wxBoxSizer(wxHORIZONTAL);
    steps->Add(m_prevButton, wxSizerFlags().Border(wxRIGHT, gap));
    steps->Add(m_nextButton, wxSizerFlags().Border(wxRIGHT, 2 * gap));
    steps->Add(m_frameLabel, wxSizerFlags(1).CentreVertical());
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(steps, wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    rows->Add(m_picture, wxSizerFlags(1).Expand().Border(wxALL, gap));
    SetSizer(rows);
}

void PictureFileView::ShowFile(PictureKind kind, std::span<const std::uint8_t> data, int pictureCount)
{
    m_kind = kind;
    m_data = data;
    m_count = pictureCount;
    ShowPicture(0);
}

void PictureFileView::ShowPicture(int index)
{
    CobImage picture;
    wxString ignored;
    m_index = index;
    if (m_count > 0 && !DecodePicture(m_kind, m_data, index, picture, ignored))
        picture.pixels.clear();
    m_frameLabel->ShowText(m_count > 0 ? DescribePicture(m_kind, index, picture) : wxString());
    m_picture->ShowPicture(std::move(picture));
    m_prevButton->Enable(index > 0);
    m_nextButton->Enable(index + 1 < m_count);
}
