#include "ui/PictureFileView.h"

#include "toolkit/WrappedLabel.h"
#include "ui/PictureView.h"

#include <wx/button.h>
#include <wx/sizer.h>

PictureFileView::PictureFileView(wxWindow* parent, const wxString& previous, const wxString& next) : wxPanel(parent)
{
    m_previous = new wxButton(this, wxID_ANY, previous);
    m_next = new wxButton(this, wxID_ANY, next);
    m_name = new WrappedLabel(this);
    m_picture = new PictureView(this);
    m_previous->SetToolTip("Previous picture");
    m_next->SetToolTip("Next picture");
    m_previous->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { ShowPicture(m_index - 1); });
    m_next->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { ShowPicture(m_index + 1); });

    const int gap = FromDIP(4);
    auto* steps = new wxBoxSizer(wxHORIZONTAL);
    steps->Add(m_previous, wxSizerFlags().Border(wxRIGHT, gap));
    steps->Add(m_next, wxSizerFlags().Border(wxRIGHT, 2 * gap));
    steps->Add(m_name, wxSizerFlags(1).CentreVertical());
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
    m_name->ShowText(m_count > 0 ? DescribePicture(m_kind, index, picture) : wxString());
    m_picture->ShowPicture(std::move(picture));
    m_previous->Enable(index > 0);
    m_next->Enable(index + 1 < m_count);
}
