#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/CobBlocks.h"
#include "formats/CobIO.h"
#include "formats/CobImageCodec.h"
#include "formats/Fail.h"
#include "formats/Positions.h"

#include <algorithm>

namespace {

using FileUtil::PutBytes;
using FileUtil::PutU16;
using FileUtil::PutU32;
using Bytes = std::vector<std::uint8_t>;

constexpr std::size_t kMaxCount = 65535;

bool CheckC1(const CobDocument& document, wxString& error)
{
    if (document.agents.size() != 1)
        return Fail(error, "Creatures 1 COBs must contain exactly one agent");
    if (!document.embeddedFiles.empty())
        return Fail(error, "Creatures 1 COBs cannot contain embedded files");
    if (document.author.present)
        return Fail(error, "Creatures 1 COBs cannot contain an author info block");
    const CobAgent& agent = document.agents.front();
    if (!agent.removeScript.empty())
        return Fail(error, "Creatures 1 COBs cannot contain a remove script");
    if (!agent.requiredFiles.empty())
        return Fail(error, "Creatures 1 COBs cannot contain a required-files list");
    if (agent.eventScripts.size() > kMaxCount)
        return Fail(error, "C1 COB cannot store more than 65535 event scripts");
    if (agent.installScripts.size() > kMaxCount)
        return Fail(error, "C1 COB cannot store more than 65535 install scripts");
    return true;
}

bool WriteC1Picture(Bytes& out, const CobAgent& agent, wxString& error)
{
    const CobImage& picture = agent.picture;
    if (picture.IsEmpty()) {
        PutU32(out, 0);
        PutU32(out, 0);
        PutU16(out, agent.pictureExtraWord);
        return true;
    }

    // The indices of the file are kept, as the palette may hold a colour twice.
    Bytes indices = agent.c1PictureIndices;
    const bool isKnown = picture.IsWhole() && indices.size() == picture.pixels.size();
    if (!isKnown && !CobImageCodec::EncodeC1Picture(picture, LoadPaletteOnce().colours, indices))
        return Fail(error, "Failed to encode C1 picture");

    PutU32(out, static_cast<std::uint32_t>(picture.width));
    PutU32(out, static_cast<std::uint32_t>(picture.height));
    PutU16(out, agent.pictureExtraWord);
    PutBytes(out, CobImageCodec::FlipIndexedRows(indices, static_cast<std::size_t>(picture.width)));
    return true;
}

bool SaveC1(const CobDocument& document, Bytes& out, wxString& error)
{
    if (!CheckC1(document, error))
        return false;

    const CobAgent& agent = document.agents.front();
    PutU16(out, 1);
    PutU16(out, agent.quantityAvailable);
    PutU32(out, agent.expiryMonth);
    PutU32(out, agent.expiryDay);
    PutU32(out, agent.expiryYear);
    PutU16(out, static_cast<std::uint16_t>(agent.eventScripts.size()));
    PutU16(out, static_cast<std::uint16_t>(agent.installScripts.size()));
    PutU16(out, agent.quantityUsed);
    PutU16(out, agent.sprinkle);
    for (const std::string& script : agent.eventScripts)
        CobIO::WriteC1String(out, script);
    for (const std::string& script : agent.installScripts)
        CobIO::WriteC1String(out, script);
    if (!WriteC1Picture(out, agent, error))
        return false;
    CobIO::WriteC1String(out, agent.name);
    CobIO::WriteC1String(out, agent.description);
    PutBytes(out, agent.c1TrailingBytes);
    return true;
}

bool CheckC2Agent(const CobAgent& agent, wxString& error)
{
    const auto refuse = [&](const wxString& reason) {
        return Fail(error, "Cannot save agent '" + DecodeGameText(agent.name) + "': " + reason);
    };
    if (agent.eventScripts.size() > kMaxCount)
        return refuse(wxString::Format("C2 agnt block cannot store more than 65535 event scripts (have %zu)",
                                       agent.eventScripts.size()));
    if (agent.requiredFiles.size() > kMaxCount)
        return refuse(wxString::Format("C2 agnt block cannot store more than 65535 required files (have %zu)",
                                       agent.requiredFiles.size()));

    const CobImage& picture = agent.picture;
    if (picture.IsEmpty())
        return true;
    if (static_cast<std::uint32_t>(picture.width) > 65535 || static_cast<std::uint32_t>(picture.height) > 65535)
        return refuse(
            wxString::Format("picture dimensions %dx%d don't fit in the agnt block's uint16 width/height fields",
                             picture.width, picture.height));
    return picture.IsWhole() || refuse("the picture has more or fewer pixels than its size says");
}

void WriteC2Picture(Bytes& out, const CobImage& picture)
{
    const bool isEmpty = picture.IsEmpty();
    PutU16(out, isEmpty ? 0 : static_cast<std::uint16_t>(picture.width));
    PutU16(out, isEmpty ? 0 : static_cast<std::uint16_t>(picture.height));
    if (isEmpty)
        return;
    for (std::uint32_t pixel : picture.pixels)
        PutU16(out, CobImageCodec::EncodeC2Pixel(pixel));
}

bool WriteAgntBlock(Bytes& out, const CobAgent& agent, wxString& error)
{
    if (!CheckC2Agent(agent, error))
        return false;

    Bytes block;
    PutU16(block, agent.quantityAvailable);
    PutU32(block, agent.lastUsage);
    PutU32(block, agent.reuseInterval);
    block.push_back(static_cast<std::uint8_t>(agent.expiryDay));
    block.push_back(static_cast<std::uint8_t>(agent.expiryMonth));
    PutU16(block, static_cast<std::uint16_t>(agent.expiryYear));
    PutBytes(block, agent.c2Reserved);
    CobIO::WriteCStr(block, agent.name);
    CobIO::WriteCStr(block, agent.description);
    CobIO::WriteCStr(block, agent.installScripts.empty() ? std::string_view() : agent.installScripts.front());
    CobIO::WriteCStr(block, agent.removeScript);
    PutU16(block, static_cast<std::uint16_t>(agent.eventScripts.size()));
    for (const std::string& script : agent.eventScripts)
        CobIO::WriteCStr(block, script);
    PutU16(block, static_cast<std::uint16_t>(agent.requiredFiles.size()));
    for (const CobRequiredFile& file : agent.requiredFiles) {
        PutU16(block, file.type);
        CobIO::WriteCStr(block, file.name);
    }
    WriteC2Picture(block, agent.picture);
    PutCobBlock(out, kAgentBlockId, block);
    return true;
}

void WriteAuthBlock(Bytes& out, const CobAuthor& author)
{
    Bytes block;
    block.push_back(author.day);
    block.push_back(author.month);
    PutU16(block, author.year);
    block.push_back(author.version);
    block.push_back(author.revision);
    for (const std::string* text : {&author.name, &author.email, &author.webUrl, &author.comments})
        CobIO::WriteCStr(block, *text);
    PutCobBlock(out, kAuthorBlockId, block);
}

bool WriteFileBlock(Bytes& out, const CobEmbeddedFile& file, wxString& error)
{
    if (file.data.size() > 0xFFFF0000)
        return Fail(error, "Embedded file '" + DecodeGameText(file.name) + "' is too large for a COB");
    Bytes block;
    PutU16(block, file.type);
    PutU32(block, file.reserved);
    PutU32(block, static_cast<std::uint32_t>(file.data.size()));
    CobIO::WriteCStr(block, file.name);
    PutBytes(block, file.data);
    PutCobBlock(out, kFileBlockId, block);
    return true;
}

/// All blocks of a document: those that have a place in its order, then the others kind by kind.
std::vector<CobBlockOrderEntry> FullOrder(const CobDocument& document)
{
    std::vector<CobBlockOrderEntry> order = document.blockOrder;
    const auto addMissing = [&](CobBlockKind kind, std::size_t count) {
        std::vector<bool> isListed(count);
        for (const CobBlockOrderEntry& entry : document.blockOrder) {
            if (entry.kind == kind && entry.index >= 0 && static_cast<std::size_t>(entry.index) < count)
                isListed[static_cast<std::size_t>(entry.index)] = true;
        }
        for (std::size_t i = 0; i < count; ++i) {
            if (!isListed[i])
                order.push_back({kind, static_cast<std::int32_t>(i)});
        }
    };
    if (std::ranges::find(order, CobBlockKind::Author, &CobBlockOrderEntry::kind) == order.end())
        order.push_back({CobBlockKind::Author, 0});
    addMissing(CobBlockKind::Agent, document.agents.size());
    addMissing(CobBlockKind::EmbeddedFile, document.embeddedFiles.size());
    addMissing(CobBlockKind::UnknownBlock, document.unknownBlocks.size());
    return order;
}

bool WriteBlock(Bytes& out, const CobDocument& document, const CobBlockOrderEntry& entry, wxString& error)
{
    switch (entry.kind) {
    case CobBlockKind::Agent:
        if (const CobAgent* agent = ItemAt(document.agents, entry.index))
            return WriteAgntBlock(out, *agent, error);
        return Fail(error, "blockOrder references missing agent");
    case CobBlockKind::Author:
        if (document.author.present)
            WriteAuthBlock(out, document.author);
        return true;
    case CobBlockKind::EmbeddedFile:
        if (const CobEmbeddedFile* file = ItemAt(document.embeddedFiles, entry.index))
            return WriteFileBlock(out, *file, error);
        return Fail(error, "blockOrder references missing embedded file");
    case CobBlockKind::UnknownBlock:
        if (const CobUnknownBlock* block = ItemAt(document.unknownBlocks, entry.index)) {
            PutCobBlock(out, block->id, block->data);
            return true;
        }
        return Fail(error, "blockOrder references missing unknown block");
    }
    return true;
}

bool SaveC2(const CobDocument& document, Bytes& out, wxString& error)
{
    if (std::ranges::any_of(document.agents, [](const CobAgent& agent) { return agent.installScripts.size() > 1; }))
        return Fail(error, "Creatures 2 agents may have at most one install script");

    PutBytes(out, kCob2Magic);
    return std::ranges::all_of(
        FullOrder(document), [&](const CobBlockOrderEntry& entry) { return WriteBlock(out, document, entry, error); });
}

} // namespace

void CobIO::WriteC1String(std::vector<std::uint8_t>& out, std::string_view text)
{
    // The longest form begins one earlier than it must. Readers take every form.
    if (text.size() < 255) {
        out.push_back(static_cast<std::uint8_t>(text.size()));
    } else if (text.size() < 65534) {
        out.push_back(255);
        PutU16(out, static_cast<std::uint16_t>(text.size()));
    } else {
        out.push_back(255);
        PutU16(out, 65535);
        PutU32(out, static_cast<std::uint32_t>(text.size()));
    }
    PutBytes(out, text);
}

void CobIO::WriteCStr(std::vector<std::uint8_t>& out, std::string_view text)
{
    std::ranges::remove_copy(FileUtil::AsBytes(text), std::back_inserter(out), std::uint8_t{0});
    out.push_back(0);
}

bool CobIO::SaveCobToBuffer(const CobDocument& document, std::vector<std::uint8_t>& out, wxString& error)
{
    out.clear();
    return document.version == CobDocument::Version::C1 ? SaveC1(document, out, error) : SaveC2(document, out, error);
}
