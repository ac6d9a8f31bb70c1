#pragma once

#include "formats/PictureFile.h"

#include <wx/panel.h>

class PictureView;
class WrappedLabel;
class wxButton;

/// Shows the pictures of a file of the games one after the other.
class PictureFileView : public wxPanel
{
public:
    /// The buttons lead to the pictures before and after the one that is shown.
    PictureFileView(wxWindow* parent, const wxString& previous, const wxString& next);

    /// Shows a file's first picture. The file's data must stay until others are shown.
    void ShowFile(PictureKind kind, std::span<const std::uint8_t> data, int pictureCount);
    void Clear() { ShowFile(PictureKind::S16, {}, 0); }

private:
    void ShowPicture(int index);

    PictureKind m_kind = PictureKind::S16;
    std::span<const std::uint8_t> m_data;
    int m_count = 0;
    int m_index = 0; ///< of the picture that is shown

    wxButton* m_prevButton;
    wxButton* m_nextButton;
    WrappedLabel* m_frameLabel;
    PictureView* m_picture;
};
