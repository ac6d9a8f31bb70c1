#include "ui/PictureView.h"

#include <wx/bitmap.h>
#include <wx/dcclient.h>
#include <wx/image.h>

#include <utility>

namespace {

constexpr int kChequerSize = 8;

/// The greys of the chequers. They stand out from light and from dark windows.
constexpr int kGreys[] = {0x80, 0xA8};

/// Mixes a colour with what is behind it.
constexpr unsigned char Mix(std::uint32_t colour, int behind, int alpha)
{
    return static_cast<unsigned char>((static_cast<int>(colour & 0xFF) * alpha + behind * (255 - alpha)) / 255);
}

/// A part of the picture, which must lie within it, on chequers that move with the picture.
wxImage Draw(const CobImage& picture, const wxRect& part)
{
    wxImage image(part.GetSize(), false);
    unsigned char* out = image.GetData();
    for (int y = part.y; y < part.y + part.height; ++y) {
        const std::uint32_t* pixel = &picture.pixels[static_cast<std::size_t>(y) * picture.width + part.x];
        for (int x = part.x; x < part.x + part.width; ++x, ++pixel) {
            const int behind = kGreys[(x / kChequerSize + y / kChequerSize) % 2];
            const int alpha = *pixel >> 24;
            for (int shift = 0; shift <= 16; shift += 8)
                *out++ = Mix(*pixel >> shift, behind, alpha);
        }
    }
    return image;
}

} // namespace

PictureView::PictureView(wxWindow* parent) : wxScrolledCanvas(parent)
{
    const int step = FromDIP(10);
    SetScrollRate(step, step);
    Bind(wxEVT_PAINT, &PictureView::OnPaint, this);
}

void PictureView::ShowPicture(CobImage picture)
{
    if (picture == m_picture)
        return;
    m_picture = picture.IsEmpty() || !picture.IsWhole() ? CobImage() : std::move(picture);
    SetVirtualSize(m_picture.width, m_picture.height);
    Scroll(0, 0);
    Refresh();
}

void PictureView::OnPaint(wxPaintEvent&)
{
    wxPaintDC dc(this);
    const wxPoint origin = CalcUnscrolledPosition(wxPoint());
    wxRect part = GetUpdateRegion().GetBox();
    part.Offset(origin);
    part.Intersect(wxRect(0, 0, m_picture.width, m_picture.height));
    if (!part.IsEmpty())
        dc.DrawBitmap(wxBitmap(Draw(m_picture, part)), part.GetPosition() - origin);
}
