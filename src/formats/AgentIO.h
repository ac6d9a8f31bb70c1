#pragma once

#include "formats/AgentDocument.h"
#include "formats/PrayTagBlock.h"

#include <span>

/// Reads and writes agent files. Whatever of a file isn't edited is saved byte for byte as it was.
namespace AgentIO {

/// When it fails, the document is of no use.
bool Load(const wxString& path, AgentDocument& document, wxString& error);
bool LoadFromBuffer(std::span<const std::uint8_t> bytes, AgentDocument& document, wxString& error);

/// Refuses a document that the games would refuse, and then leaves the file, or `out`, as it was.
bool Save(const wxString& path, const AgentDocument& document, wxString& error);
bool SaveToBuffer(const AgentDocument& document, std::vector<std::uint8_t>& out, wxString& error);

/// Writes whatever the user has so far, even what the games would refuse: for recovery copies. `Load` reads them again.
bool SaveUnchecked(const AgentDocument& document, std::vector<std::uint8_t>& out, wxString& error);

} // namespace AgentIO

/// Makes a block of the tags of an agent chunk. Every tag ends in a field or among the block's other tags.
bool ParseAgentTags(const PrayFormat::PrayTagBlock& tags, AgentBlockKind kind, const std::string& name,
                    AgentBlock& block, wxString& error);

/// The tags that stand for the block's fields, in the order in which a file holds them.
void SerializeAgentBlock(const AgentBlock& block, PrayFormat::PrayTagBlock& tags);
