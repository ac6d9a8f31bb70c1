#pragma once

#include <wx/panel.h>

#include <cstdint>
#include <span>

/// Shows what a file of the games holds, as far as the program knows its kind: the frames of pictures, a sound to be
/// played, the text of a catalogue.
class FilePreview : public wxPanel
{
public:
    explicit FilePreview(wxWindow* parent);

    /// Shows a file. Its name says what it is. The bytes are copied.
    void ShowFile(const wxString& name, std::span<const std::uint8_t> data);
    /// Shows nothing, and ends a sound that plays.
    void Clear();
};
