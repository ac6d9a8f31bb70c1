#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/AgentIO.h"
#include "formats/AgentTables.h"
#include "formats/DocumentFile.h"
#include "formats/Fail.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

namespace {

/// Hands out the tags of one list by their names: of several with the same name the first, then the second, and so on.
template<typename Value>
class TagList
{
public:
    using List = std::vector<std::pair<std::string, Value>>;

    explicit TagList(const List& tags) : m_tags(tags), m_used(tags.size())
    {
        m_slots.reserve(tags.size());
        for (std::size_t i = 0; i < tags.size(); ++i)
            m_slots[tags[i].first].indices.push_back(i);
    }

    const Value* Take(std::string_view name)
    {
        const auto found = m_slots.find(name);
        if (found == m_slots.end() || found->second.next == found->second.indices.size())
            return nullptr;
        const std::size_t index = found->second.indices[found->second.next++];
        m_used[index] = true;
        return &m_tags[index].second;
    }

    void CopyUnusedInto(List& rest) const
    {
        for (std::size_t i = 0; i < m_tags.size(); ++i)
            if (!m_used[i])
                rest.push_back(m_tags[i]);
    }

private:
    struct NameSlot
    {
        std::vector<std::size_t> indices;
        std::size_t next = 0;
    };

    const List& m_tags;
    std::vector<bool> m_used;
    std::unordered_map<std::string_view, NameSlot> m_slots;
};

/// Moves the tags of a chunk into the fields of a block, and what is left over into its other tags.
class TagConsumer
{
public:
    TagConsumer(const PrayFormat::PrayTagBlock& tags, AgentBlock& block)
        : m_ints(tags.ints), m_strings(tags.strings), m_block(block)
    {}

    bool Run(wxString& error)
    {
        if (const std::uint32_t* type = m_ints.Take(Tags::AgentType))
            m_block.agentType = *type;
        if (m_block.kind == AgentBlockKind::Eggs)
            TakeTexts(kEggTags, m_block.eggs);
        else if (!TakeAgentFields(error))
            return false;
        if (!TakeDependencies(error))
            return false;
        m_ints.CopyUnusedInto(m_block.otherInts);
        m_strings.CopyUnusedInto(m_block.otherStrings);
        return true;
    }

private:
    template<typename Table, typename Owner>
    void TakeTexts(const Table& table, Owner& owner)
    {
        for (const auto& tag : table)
            if (const std::string* text = m_strings.Take(tag.name))
                owner.*tag.field = *text;
    }

    bool TakeAgentFields(wxString& error)
    {
        TakeTexts(kTextTags, m_block);
        for (const auto& tag : kNumberTags)
            if (const std::uint32_t* number = m_ints.Take(tag.name))
                m_block.*tag.field = {true, *number};
        if (const std::string* script = m_strings.Take(Tags::RemoveScript))
            m_block.removeScript = *script;
        for (int language = 0; const auto& entry : kDescriptionLanguages) {
            if (const std::string* text = m_strings.Take(entry.tag))
                m_block.descriptions.push_back({language, *text});
            ++language;
        }
        return TakeScripts(error);
    }

    bool TakeScripts(wxString& error)
    {
        const int count = TakeCount(Tags::ScriptCount);
        for (int i = 1; i <= count; ++i) {
            const std::string tag = NumberedTag(Tags::Script, i);
            const std::string* script = m_strings.Take(tag);
            if (!script)
                return FailMissing(error, Tags::ScriptCount, count, tag);
            m_block.installScripts.push_back(*script);
        }
        return true;
    }

    bool TakeDependencies(wxString& error)
    {
        const int count = TakeCount(Tags::DependencyCount);
        for (int i = 1; i <= count; ++i) {
            const std::string fileTag = NumberedTag(Tags::Dependency, i);
            const std::string categoryTag = NumberedTag(Tags::DependencyCategory, i);
            const std::string* file = m_strings.Take(fileTag);
            const std::uint32_t* category = m_ints.Take(categoryTag);
            if (!file || !category)
                return FailMissing(error, Tags::DependencyCount, count, file ? categoryTag : fileTag);
            m_block.dependencies.push_back({*file, *category});
        }
        return true;
    }

    /// The games read a count as a signed number.
    int TakeCount(const char* tag)
    {
        const std::uint32_t* count = m_ints.Take(tag);
        return count ? static_cast<int>(*count) : 0;
    }

    bool FailMissing(wxString& error, const char* countTag, int count, const std::string& tag) const
    {
        return Fail(error, wxString::Format("Agent '%s': %s is %d but '%s' tag is missing",
                                            DecodeGameText(m_block.name), countTag, count, DecodeGameText(tag)));
    }

    TagList<std::uint32_t> m_ints;
    TagList<std::string> m_strings;
    AgentBlock& m_block;
};

bool ReadAgentBlock(PrayFormat::PrayChunk&& chunk, AgentBlockKind kind, AgentBlock& block, std::size_t& tagsLeft,
                    wxString& error)
{
    PrayFormat::PrayTagBlock tags;
    wxString reason;
    if (!PrayFormat::ParseTagBlock(chunk.data, tags, tagsLeft, reason) ||
        !ParseAgentTags(tags, kind, chunk.name, block, reason))
    {
        error = wxString::Format("Failed to parse %s chunk '%s': %s", DecodeGameText(PrayFormat::TypeText(chunk.type)),
                                 DecodeGameText(chunk.name), reason);
        return false;
    }
    block.compressed = chunk.compressed;
    block.sourceData = chunk.data;
    return true;
}

bool AddChunk(PrayFormat::PrayChunk&& chunk, AgentDocument& document, std::size_t& tagsLeft, wxString& error)
{
    using Order = AgentBlockOrderEntry;
    AgentBlockKind kind;
    if (AgentBlockKindFromTag(chunk.type, kind)) {
        AgentBlock block;
        if (!ReadAgentBlock(std::move(chunk), kind, block, tagsLeft, error))
            return false;
        document.order.push_back({Order::Agent, static_cast<int>(document.blocks.size())});
        document.blocks.push_back(std::move(block));
    } else if (chunk.type == kFileChunkType) {
        document.order.push_back({Order::File, static_cast<int>(document.files.size())});
        document.files.push_back({std::move(chunk.name), chunk.compressed, chunk.data});
    } else {
        document.order.push_back({Order::Other, static_cast<int>(document.unknownChunks.size())});
        document.unknownChunks.push_back({chunk.type, std::move(chunk.name), chunk.compressed, chunk.data});
    }
    return true;
}

bool AddChunks(std::vector<PrayFormat::PrayChunk>&& chunks, AgentDocument& document, wxString& error)
{
    std::size_t tagsLeft = PrayFormat::kMaxTags;
    return std::ranges::all_of(
        chunks, [&](PrayFormat::PrayChunk& chunk) { return AddChunk(std::move(chunk), document, tagsLeft, error); });
}

} // namespace

bool ParseAgentTags(const PrayFormat::PrayTagBlock& tags, AgentBlockKind kind, const std::string& name,
                    AgentBlock& block, wxString& error)
{
    block = {};
    block.kind = kind;
    block.name = name;
    return TagConsumer(tags, block).Run(error);
}

namespace AgentIO {

bool Load(const wxString& path, AgentDocument& document, wxString& error)
{
    document = {};
    return FileUtil::ReadWithinMemory(error, [&] {
        std::vector<PrayFormat::PrayChunk> chunks;
        {
            std::vector<std::uint8_t> bytes;
            if (!ReadDocumentFile(path, bytes, error) || !PrayFormat::ReadBytes(bytes, chunks, error))
                return false;
        }
        return AddChunks(std::move(chunks), document, error);
    });
}

bool LoadFromBuffer(std::span<const std::uint8_t> bytes, AgentDocument& document, wxString& error)
{
    document = {};
    std::vector<PrayFormat::PrayChunk> chunks;
    return PrayFormat::ReadBytes(bytes, chunks, error) && AddChunks(std::move(chunks), document, error);
}

} // namespace AgentIO
