#pragma once

#include "formats/CobImage.h"

#include <wx/scrolwin.h>

/// Shows a picture of any size, of which it draws just the visible part. Where the picture is transparent, there are
/// chequers behind it.
class PictureView : public wxScrolledCanvas
{
public:
    explicit PictureView(wxWindow* parent);

    /// Shows a whole picture from its top left. An empty one shows nothing.
    void ShowPicture(CobImage picture);

private:
    void OnPaint(wxPaintEvent& event);

    CobImage m_picture;
};
