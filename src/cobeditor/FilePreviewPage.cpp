#include "cobeditor/FilePreviewPage.h"

#include "cobeditor/RequiredFileSearch.h"
#include "core/GameText.h"
#include "formats/Positions.h"
#include "formats/WavFile.h"
#include "toolkit/FileDialogs.h"
#include "toolkit/PageParts.h"
#include "toolkit/WrappedLabel.h"
#include "ui/IAppFrame.h"
#include "ui/PictureFileView.h"

#include <wx/button.h>
#include <wx/msgdlg.h>
#include <wx/statbox.h>

namespace {

constexpr std::uint16_t kSound = 1;

/// In seconds; 0 when the file has less than it says.
double GetDurationIfComplete(const WavFile& wav)
{
    const double byteRate = double(wav.sampleRate) * wav.channels * wav.bitsPerSample / 8;
    return byteRate == 0 || wav.samples.size() < wav.declaredSize ? 0 : wav.declaredSize / byteRate;
}

} // namespace

FilePreviewPage::FilePreviewPage(wxWindow* parent, CobPageHost& host) : CobPage(parent, host)
{
    SetSizer(new wxBoxSizer(wxVERTICAL));
    wxStaticBoxSizer& frame = AddFrame(*this, "File Preview", 1);
    wxWindow* box = frame.GetStaticBox();
    const wxSizerFlags spaced = wxSizerFlags().Border(wxALL, FromDIP(4));
    for (WrappedLabel** label : {&m_title, &m_place, &m_info}) {
        *label = new WrappedLabel(box);
        frame.Add(*label, wxSizerFlags(spaced).Expand());
    }
    m_pictures = new PictureFileView(box, "<", ">");
    frame.Add(m_pictures, wxSizerFlags(1).Expand());

    auto* buttons = new ButtonRow(box);
    m_export = &buttons->AddButton("Export...", [this] {
        ExportFile(wxGetTopLevelParent(this), "Export File", m_name, "All Files (*.*)|*.*", m_previewBytes);
    });
    m_play = &buttons->AddButton("Play", [this] { Play(); });
    m_stop = &buttons->AddButton("Stop", [this] { m_sound.Stop(); });
    frame.Add(buttons, spaced);
}

void FilePreviewPage::ShowItem(const CobItem& item)
{
    const CobDocument& document = m_host.GetDocument();
    if (item.kind == CobItem::EmbeddedFile)
        ShowEmbedded(*ItemAt(document.embeddedFiles, item.index));
    else
        ShowRequired(*ItemAt(ItemAt(document.agents, item.agent)->requiredFiles, item.index));
}

void FilePreviewPage::ShowEmbedded(const CobEmbeddedFile& file)
{
    m_title->ShowText("Embedded: " + DecodeGameText(file.name));
    m_place->ShowText({});
    ShowFile(file.name, file.type == kSound, file.data);
}

void FilePreviewPage::ShowRequired(const CobRequiredFile& file)
{
    m_title->ShowText("Required: " + DecodeGameText(file.name));
    std::optional<FoundFile> found =
        FindRequiredFile(m_host.GetDocument(), file, m_host.GetFilePath(), m_host.GetFrame().GetConnection());
    m_place->ShowText(found && !found->path.empty() ? "Previewing external file " + found->path : wxString());
    if (found)
        ShowFile(file.name, file.type == kSound, std::move(found->data));
    else
        ShowNothing();
}

void FilePreviewPage::ShowFile(const std::string& name, bool isSound, std::vector<std::uint8_t> data)
{
    if (!m_previewBytes.empty() && name == m_name && isSound == m_previewIsWav && data == m_previewBytes)
        return;
    Forget();
    m_name = name;
    m_previewIsWav = isSound;
    m_previewBytes = std::move(data);
    m_export->Enable(!m_previewBytes.empty());
    m_play->Enable(isSound);
    m_stop->Enable(isSound);
    isSound ? ShowSound() : ShowSprite();
}

void FilePreviewPage::ShowSprite()
{
    PictureFileInfo info;
    wxString ignored;
    const bool isSprite = ReadPictureFile(PictureKind::S16, m_previewBytes, info, ignored) && info.pictureCount > 0;
    m_info->ShowText(isSprite ? wxString::Format("S16  %d frame%s  (%zu bytes)", info.pictureCount,
                                                 info.pictureCount == 1 ? "" : "s", m_previewBytes.size())
                              : wxString::Format("S16 (unparseable)  %zu bytes", m_previewBytes.size()));
    m_pictures->ShowFile(PictureKind::S16, m_previewBytes, isSprite ? info.pictureCount : 0);
}

void FilePreviewPage::ShowSound()
{
    const std::optional<WavFile> wav = ReadWav(m_previewBytes);
    const wxString size = wxString::Format("%zu bytes", m_previewBytes.size());
    m_info->ShowText(wav ? DescribeWav(*wav, GetDurationIfComplete(*wav), size) : "WAV (unparseable header)  " + size);
}

void FilePreviewPage::Forget()
{
    m_sound.Stop();
    m_pictures->Clear();
    m_previewBytes = std::vector<std::uint8_t>();
}

void FilePreviewPage::ShowNothing()
{
    Forget();
    m_info->ShowText("File not found");
    for (wxButton* button : {m_export, m_play, m_stop})
        button->Disable();
}

void FilePreviewPage::Play()
{
    if (!m_sound.Play(m_previewBytes))
        wxMessageBox("Failed to load WAV file for playback", "Playback Failed", wxOK | wxICON_ERROR,
                     wxGetTopLevelParent(this));
}
