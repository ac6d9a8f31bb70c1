#pragma once

#include "cobeditor/CobPage.h"
#include "ui/SoundPlayer.h"

#include <vector>

class PictureFileView;
class wxButton;
class WrappedLabel;

/// Shows a sprite, or plays a sound, that an agent needs or that the document contains.
class FilePreviewPage : public CobPage
{
public:
    FilePreviewPage(wxWindow* parent, CobPageHost& host);

    void ShowItem(const CobItem& item) override;

private:
    void ShowEmbedded(const CobEmbeddedFile& file);
    void ShowRequired(const CobRequiredFile& file);
    /// Shows what a file holds. The same file again stays as its user left it.
    void ShowFile(const std::string& name, bool isSound, std::vector<std::uint8_t> data);
    void ShowSprite();
    void ShowSound();
    void ShowNothing();
    void Forget();
    void Play();

    std::string m_name;
    bool m_previewIsWav = false;
    std::vector<std::uint8_t> m_previewBytes; ///< empty while nothing is shown
    SoundPlayer m_sound;

    WrappedLabel* m_title;
    WrappedLabel* m_place;
    WrappedLabel* m_info;
    PictureFileView* m_pictures;
    wxButton* m_export;
    wxButton* m_play;
    wxButton* m_stop;
};
