#include "agenteditor/UnknownChunkPage.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/HexDump.h"
#include "toolkit/AccessibleName.h"
#include "toolkit/WrappedLabel.h"

#include <wx/sizer.h>
#include <wx/textctrl.h>

UnknownChunkPage::UnknownChunkPage(wxWindow* parent, AgentPageHost& host) : AgentPage(parent, host)
{
    SetSizer(new wxBoxSizer(wxVERTICAL));
    const auto addLabel = [this] {
        auto* label = new WrappedLabel(this);
        GetSizer()->Add(label, wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxTOP, FromDIP(8)));
        return label;
    };
    m_unknownTypeLabel = addLabel();
    m_unknownNameLabel = addLabel();
    m_unknownSizeLabel = addLabel();
    addLabel()->ShowText("Preview (preserved verbatim on save):");
    m_unknownDumpCtrl = new wxTextCtrl(this, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize,
                                       wxTE_MULTILINE | wxTE_READONLY | wxTE_DONTWRAP);
    m_unknownDumpCtrl->SetFont(
        wxFont(wxFontInfo(GetFont().GetFractionalPointSize() * 0.9).Family(wxFONTFAMILY_TELETYPE)));
    SetAccessibleName(*m_unknownDumpCtrl, "Preview");
    GetSizer()->Add(m_unknownDumpCtrl, wxSizerFlags(1).Expand().Border(wxALL, FromDIP(8)));
}

void UnknownChunkPage::ShowItem(const AgentItem& item)
{
    const AgentUnknownChunk& chunk = m_host.GetDocument().unknownChunks[static_cast<std::size_t>(item.index)];
    m_unknownTypeLabel->ShowText("Type: " + DecodeGameText(PrayFormat::TypeText(chunk.type)));
    m_unknownNameLabel->ShowText("Name: " + DecodeGameText(chunk.name));
    m_unknownSizeLabel->ShowText(wxString::Format(
        "Size: %s (%scompressed on disk)", FileUtil::FormatByteSize(chunk.data.size()), chunk.compressed ? "" : "un"));
    m_unknownDumpCtrl->ChangeValue(HexDump(chunk.data));
}
