#pragma once

#include "formats/SpriteFrames.h"

#include <wx/dialog.h>

class wxListBox;

/// Asks which frame of a sprite file becomes the picture of an object.
class FramePickerDialog : public wxDialog
{
public:
    FramePickerDialog(wxWindow* parent, const wxString& title, std::span<const CobImageCodec::SpriteFrameInfo> frames);

    /// The chosen frame; -1 when there are none.
    int GetChoice() const;

private:
    wxListBox* m_list;
};
