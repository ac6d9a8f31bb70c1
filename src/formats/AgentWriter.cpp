#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/AgentIO.h"
#include "formats/AgentTables.h"
#include "formats/Fail.h"

#include <algorithm>
#include <array>

namespace {

using PrayFormat::PrayChunk;
using PrayFormat::PrayTagBlock;

template<typename Table, typename Owner>
void AppendTexts(const Table& table, const Owner& owner, PrayTagBlock& tags)
{
    for (const auto& tag : table)
        if (const std::string& text = owner.*tag.field; !text.empty())
            tags.strings.emplace_back(tag.name, text);
}

const char* DescriptionTag(int language)
{
    const auto number = static_cast<std::size_t>(language);
    return kDescriptionLanguages[number < std::size(kDescriptionLanguages) ? number : 0].tag;
}

void AppendDependencyIntTags(const AgentBlock& block, PrayTagBlock& tags)
{
    tags.ints.emplace_back(Tags::DependencyCount, static_cast<std::uint32_t>(block.dependencies.size()));
    for (int n = 0; const AgentDependency& dependency : block.dependencies)
        tags.ints.emplace_back(NumberedTag(Tags::DependencyCategory, ++n), dependency.category);
}

void AppendDependencyStrTags(const AgentBlock& block, PrayTagBlock& tags)
{
    for (int n = 0; const AgentDependency& dependency : block.dependencies)
        tags.strings.emplace_back(NumberedTag(Tags::Dependency, ++n), dependency.file);
}

void AppendAgentIntTags(const AgentBlock& block, PrayTagBlock& tags)
{
    for (const auto& tag : kNumberTags)
        if (const OptionalNumber& number = block.*tag.field; number.present)
            tags.ints.emplace_back(tag.name, number.value);
    AppendDependencyIntTags(block, tags);
    tags.ints.emplace_back(Tags::ScriptCount, static_cast<std::uint32_t>(block.installScripts.size()));
}

void AppendAgentStrTags(const AgentBlock& block, PrayTagBlock& tags)
{
    for (const auto& tag : kTextTags) {
        const std::string& text = block.*tag.field;
        if (!text.empty())
            tags.strings.emplace_back(tag.name, text);
        else if (tag.field == &AgentBlock::animationString)
            tags.strings.emplace_back(tag.name, "0"); // the games can't do without an animation
    }
    for (const AgentDescription& description : block.descriptions)
        tags.strings.emplace_back(DescriptionTag(description.language), description.text);
    if (block.removeScript)
        tags.strings.emplace_back(Tags::RemoveScript, *block.removeScript);
    AppendDependencyStrTags(block, tags);
    for (int n = 0; const std::string& script : block.installScripts)
        tags.strings.emplace_back(NumberedTag(Tags::Script, ++n), script);
}

/// A file keeps a name up to its first zero byte, so zero bytes make no name.
bool IsEmptyName(const std::string& name)
{
    return name.find_first_not_of('\0') == std::string::npos;
}

/// What the games would refuse in a block, or nothing.
std::string FaultOfBlock(const AgentBlock& block, std::size_t position)
{
    if (IsEmptyName(block.name))
        return "Agent block " + std::to_string(position) + " has an empty chunk name";
    if (block.name.size() > PrayFormat::kMaxNameLength)
        return "Agent block '" + block.name + "' name exceeds the PRAY chunk-name field (127-byte) limit";

    const std::string agent = "Agent '" + block.name + "' ";
    for (int n = 0; const AgentDependency& dependency : block.dependencies) {
        ++n;
        if (dependency.file.empty())
            return agent + "dependency " + std::to_string(n) + " has empty filename";
        if (!FindDependencyCategory(dependency.category))
            return agent + "dependency '" + dependency.file + "' has invalid category " +
                   std::to_string(dependency.category) + " (engine rejects this value)";
    }
    const auto script = std::ranges::find(block.installScripts, std::string());
    if (script != block.installScripts.end())
        return agent + "script " + std::to_string(script - block.installScripts.begin() + 1) + " is empty";

    std::array<bool, std::size(kDescriptionLanguages)> described{};
    for (const AgentDescription& description : block.descriptions) {
        const auto language = static_cast<std::size_t>(description.language);
        if (language < described.size() && std::exchange(described[language], true))
            return agent + "has multiple descriptions for language '" + kDescriptionLanguages[language].name + "'";
    }
    return {};
}

std::string FaultOfFile(const AgentFileBlock& file, std::size_t position)
{
    if (IsEmptyName(file.name))
        return "FILE chunk " + std::to_string(position) + " has an empty chunk name";
    if (file.name.size() > PrayFormat::kMaxNameLength)
        return "FILE chunk '" + file.name + "' name exceeds the PRAY chunk-name field (127-byte) limit";
    return {};
}

std::string FaultOf(const AgentDocument& document)
{
    std::string fault;
    for (std::size_t i = 0; fault.empty() && i < document.blocks.size(); ++i)
        fault = FaultOfBlock(document.blocks[i], i);
    for (std::size_t i = 0; fault.empty() && i < document.files.size(); ++i)
        fault = FaultOfFile(document.files[i], i);
    return fault;
}

/// Whether what the file has of a block still reads as the block.
bool IsAsStored(const AgentBlock& block)
{
    PrayTagBlock tags;
    AgentBlock stored;
    wxString ignored;
    if (!ParseTagBlock(block.sourceData, tags, ignored) ||
        !ParseAgentTags(tags, block.kind, block.name, stored, ignored))
        return false;
    stored.compressed = block.compressed;
    stored.sourceData = block.sourceData;
    return stored == block;
}

ChunkData GetContents(const AgentBlock& block)
{
    if (IsAsStored(block))
        return block.sourceData;
    PrayTagBlock tags;
    SerializeAgentBlock(block, tags);
    return SerializeTagBlock(tags);
}

/// The chunks of a document in the order of the file.
class ChunkList
{
public:
    explicit ChunkList(const AgentDocument& document)
    {
        ItemsToWrite blocks(document.blocks);
        ItemsToWrite files(document.files);
        ItemsToWrite others(document.unknownChunks);
        for (const AgentBlockOrderEntry& entry : document.order) {
            if (entry.kind == AgentBlockOrderEntry::Agent)
                blocks.Write(entry.index, *this);
            else if (entry.kind == AgentBlockOrderEntry::File)
                files.Write(entry.index, *this);
            else if (entry.kind == AgentBlockOrderEntry::Other)
                others.Write(entry.index, *this);
        }
        blocks.WriteRest(*this);
        files.WriteRest(*this);
        others.WriteRest(*this);
    }

    std::vector<PrayChunk>& Get() { return m_chunks; }

private:
    /// The items of one of the document's lists, each of which is written once.
    template<typename Item>
    class ItemsToWrite
    {
    public:
        explicit ItemsToWrite(const std::vector<Item>& items) : m_items(items), m_written(items.size()) {}

        void Write(int index, ChunkList& chunks)
        {
            const auto position = static_cast<std::size_t>(index);
            if (position >= m_items.size() || m_written[position])
                return;
            m_written[position] = true;
            chunks.Add(m_items[position]);
        }

        void WriteRest(ChunkList& chunks)
        {
            for (std::size_t i = 0; i < m_items.size(); ++i)
                Write(static_cast<int>(i), chunks);
        }

    private:
        const std::vector<Item>& m_items;
        std::vector<bool> m_written;
    };

    void Add(const AgentBlock& block)
    {
        m_chunks.push_back({AgentKindType(block.kind), block.name, GetContents(block), block.compressed});
    }

    void Add(const AgentFileBlock& file)
    {
        m_chunks.push_back({kFileChunkType, file.name, file.data, file.compressed});
    }

    void Add(const AgentUnknownChunk& chunk)
    {
        m_chunks.push_back({chunk.type, chunk.name, chunk.data, chunk.compressed});
    }

    std::vector<PrayChunk> m_chunks;
};

} // namespace

void SerializeAgentBlock(const AgentBlock& block, PrayTagBlock& tags)
{
    tags = {};
    tags.ints.emplace_back(Tags::AgentType, block.agentType);
    if (block.kind == AgentBlockKind::Eggs) {
        AppendDependencyIntTags(block, tags);
        AppendTexts(kEggTags, block.eggs, tags);
        AppendDependencyStrTags(block, tags);
    } else {
        AppendAgentIntTags(block, tags);
        AppendAgentStrTags(block, tags);
    }
    tags.ints.insert(tags.ints.end(), block.otherInts.begin(), block.otherInts.end());
    tags.strings.insert(tags.strings.end(), block.otherStrings.begin(), block.otherStrings.end());
}

namespace AgentIO {

bool SaveToBuffer(const AgentDocument& document, std::vector<std::uint8_t>& out, wxString& error)
{
    if (const std::string fault = FaultOf(document); !fault.empty())
        return Fail(error, DecodeGameText(fault));
    return PrayFormat::WriteBytes(ChunkList(document).Get(), out, error);
}

bool SaveUnchecked(const AgentDocument& document, std::vector<std::uint8_t>& out, wxString& error)
{
    ChunkList chunks(document);
    PrayFormat::KeepReadable(chunks.Get());
    return PrayFormat::WriteBytes(chunks.Get(), out, error);
}

bool Save(const wxString& path, const AgentDocument& document, wxString& error)
{
    std::vector<std::uint8_t> bytes;
    return SaveToBuffer(document, bytes, error) && FileUtil::AtomicWrite(path, bytes, error);
}

} // namespace AgentIO
