#include "agenteditor/FilePreview.h"

#include "agenteditor/AgentTexts.h"
#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/WavFile.h"
#include "shaders/core/ShaderPack.h"
#include "ui/PictureView.h"
#include "ui/TextView.h"
#include "ui/WrappedLabel.h"

#include <wx/button.h>
#include <wx/filename.h>
#include <wx/msgdlg.h>
#include <wx/sizer.h>

#include <algorithm>

namespace {

enum Page
{
    PicturePage,
    SoundPage,
    TextPage,
    MessagePage,
    ShaderPage,
};

wxString DescribeSound(std::span<const std::uint8_t> data)
{
    const wxString size = FileUtil::FormatByteSize(data.size());
    const std::optional<WavFile> wav = ReadWav(data);
    if (!wav)
        return "WAV (unparseable header)  " + size;
    const char* channels = wav->channels == 1 ? "mono" : wav->channels == 2 ? "stereo" : "multichannel";
    return wxString::Format("WAV  %u Hz  %u-bit  %s  %.2f s  (%s)", wav->sampleRate, wav->bitsPerSample, channels,
                            wav->GetDuration(), size);
}

/// A page with its contents below each other.
wxPanel* AddRows(wxSimplebook& book)
{
    auto* page = new wxPanel(&book);
    page->SetSizer(new wxBoxSizer(wxVERTICAL));
    book.AddPage(page, wxString());
    return page;
}

WrappedLabel* AddLabel(wxWindow* page)
{
    auto* label = new WrappedLabel(page);
    page->GetSizer()->Add(label, wxSizerFlags().Expand().Border(wxALL, page->FromDIP(4)));
    return label;
}

} // namespace

FilePreview::FilePreview(wxWindow* parent) : wxSimplebook(parent)
{
    AddPicturePage();
    AddSoundPage();
    AddTextPage();
    AddMessagePage();
    AddShaderPage();
    Clear();
}

void FilePreview::AddPicturePage()
{
    wxPanel* page = AddRows(*this);
    m_pictureInfo = AddLabel(page);
    m_previous = new wxButton(page, wxID_ANY, "Prev");
    m_next = new wxButton(page, wxID_ANY, "Next");
    m_pictureName = new WrappedLabel(page);
    m_previous->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { ShowPicture(m_index - 1); });
    m_next->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { ShowPicture(m_index + 1); });

    const int gap = FromDIP(4);
    auto* steps = new wxBoxSizer(wxHORIZONTAL);
    steps->Add(m_previous, wxSizerFlags().Border(wxRIGHT, gap));
    steps->Add(m_next, wxSizerFlags().Border(wxRIGHT, 2 * gap));
    steps->Add(m_pictureName, wxSizerFlags(1).CentreVertical());
    m_picture = new PictureView(page);
    page->GetSizer()->Add(steps, wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    page->GetSizer()->Add(m_picture, wxSizerFlags(1).Expand().Border(wxALL, gap));
}

void FilePreview::AddSoundPage()
{
    wxPanel* page = AddRows(*this);
    auto* play = new wxButton(page, wxID_ANY, "Play");
    auto* stop = new wxButton(page, wxID_ANY, "Stop");
    play->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { Play(); });
    stop->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { StopSound(); });

    const int gap = FromDIP(4);
    auto* buttons = new wxBoxSizer(wxHORIZONTAL);
    buttons->Add(play, wxSizerFlags().Border(wxRIGHT, 2 * gap));
    buttons->Add(stop);
    page->GetSizer()->Add(buttons, wxSizerFlags().Border(wxALL, gap));
    m_soundInfo = AddLabel(page);
}

void FilePreview::AddTextPage()
{
    wxPanel* page = AddRows(*this);
    m_text = new TextView(page, "Preview");
    page->GetSizer()->Add(m_text, wxSizerFlags(1).Expand().Border(wxALL, FromDIP(4)));
}

void FilePreview::AddMessagePage()
{
    m_message = AddLabel(AddRows(*this));
}

void FilePreview::AddShaderPage()
{
    wxPanel* page = AddRows(*this);
    m_shaderInfo = AddLabel(page);
    m_shaderSource = new TextView(page, "Shader source");
    page->GetSizer()->Add(m_shaderSource, wxSizerFlags(1).Expand().Border(wxALL, FromDIP(4)));
}

void FilePreview::ShowFile(const wxString& name, std::span<const std::uint8_t> data)
{
    if (!m_data.empty() && name == m_name && std::ranges::equal(data, m_data))
        return;
    StopSound();
    m_name = name;
    m_data.assign(data.begin(), data.end());
    ShowContent(wxFileName(name).GetExt().Lower());
}

void FilePreview::ShowContent(const wxString& extension)
{
    if (m_data.empty())
        return ShowMessage("(empty file)");
    if (const auto kind = FindPictureKind(extension))
        return ShowPictures(*kind);
    if (extension == "wav")
        return ShowSound();
    if (extension == "catalogue" || extension == "catal")
        return ShowText(DecodeGameTextFile(FileUtil::AsText(m_data)));
    if (extension == "ceshad")
        return ShowShader();
    ShowMessage(wxString::Format("Preview unavailable for %s files. Use Export to save a copy.",
                                 extension.empty() ? wxString("(no extension)") : extension.Upper()));
}

void FilePreview::ShowPictures(PictureKind kind)
{
    wxString error;
    if (!ReadPictureFile(kind, m_data, m_pictures, error))
        return ShowMessage(error);
    m_pictureKind = kind;
    m_pictureInfo->ShowText(m_pictures.summary);
    ShowPicture(0);
    ChangeSelection(PicturePage);
}

void FilePreview::ShowPicture(int index)
{
    const bool hasPictures = m_pictures.pictureCount > 0;
    CobImage picture;
    wxString ignored;
    m_index = index;
    if (hasPictures && !DecodePicture(m_pictureKind, m_data, index, picture, ignored))
        picture.pixels.clear();
    m_pictureName->ShowText(hasPictures ? DescribePicture(m_pictureKind, index, picture) : wxString());
    m_picture->ShowPicture(std::move(picture));
    m_previous->Enable(index > 0);
    m_next->Enable(index + 1 < m_pictures.pictureCount);
}

void FilePreview::ShowSound()
{
    m_soundInfo->ShowText(DescribeSound(m_data));
    ChangeSelection(SoundPage);
}

void FilePreview::Play()
{
    if (!m_sound.Play(m_data))
        wxMessageBox("Couldn't open the WAV file for playback.", "Play Sound", wxOK | wxICON_ERROR,
                     wxGetTopLevelParent(this));
}

void FilePreview::ShowShader()
{
    const CeshadBuilder::PackInfo pack = CeshadBuilder::Inspect(m_data);
    const wxString size = FileUtil::FormatByteSize(m_data.size());
    if (!pack.ok)
        return ShowMessage(wxString::Format("Shader pack (.ceshad) could not be read: %s  (%s)", pack.error, size));
    m_shaderInfo->ShowText(wxString::Format(
        "CESHAD pack - container v%u / interface v%u\nGLSL %s  |  SPIR-V %s  |  MSL %s  |  HLSL %s   (%s total)",
        pack.containerVersion, pack.interfaceVersion, FileUtil::FormatByteSize(pack.glslBytes),
        FileUtil::FormatByteSize(pack.spirvBytes), FileUtil::FormatByteSize(pack.mslBytes),
        FileUtil::FormatByteSize(pack.hlslBytes), size));
    m_shaderSource->ShowText(
        pack.glsl.empty() ? wxString("(this pack stores no GLSL source section)")
                          : NormalizeLineEndings(FileUtil::DecodeUtf8OrLatin1(pack.glsl.data(), pack.glsl.size())));
    Forget();
    ChangeSelection(ShaderPage);
}

void FilePreview::ShowText(const wxString& text)
{
    Forget();
    m_text->ShowText(text);
    ChangeSelection(TextPage);
}

void FilePreview::ShowMessage(const wxString& message)
{
    Forget();
    m_message->ShowText(message);
    ChangeSelection(MessagePage);
}

void FilePreview::Forget()
{
    StopSound();
    m_data = std::vector<std::uint8_t>();
}
