#include "core/TextUtil.h"
#include "patches/core/PatchErrors.h"
#include "patches/core/PatchLines.h"
#include "patches/core/WorldPatch.h"

#include <utility>

namespace WorldPatch {

namespace {

enum class MetadataKey
{
    None,
    Title,
    Description,
    Requires,
    Default,
    Setting,
};

constexpr std::pair<std::string_view, MetadataKey> kKeys[] = {
    {"title", MetadataKey::Title},     {"description", MetadataKey::Description}, {"requires", MetadataKey::Requires},
    {"default", MetadataKey::Default}, {"setting", MetadataKey::Setting},
};

struct MetadataLine
{
    MetadataKey key = MetadataKey::None;
    std::string_view value;
};

MetadataLine KeyOf(std::string_view commentLine)
{
    const std::string_view text = commentLine.substr(1);
    const std::size_t colon = text.find(':');
    if (colon == std::string_view::npos)
        return {};

    const std::string_view name = Trim(text.substr(0, colon));
    for (const auto& [known, key] : kKeys) {
        if (EqualsNoCase(name, known))
            return {key, Trim(text.substr(colon + 1))};
    }
    return {};
}

/// The blank lines and comments before anything else.
std::vector<Line> LeadingComments(std::string_view text)
{
    std::vector<Line> lines = ReadLines(text);
    std::size_t count = 0;
    while (count < lines.size() && (lines[count].text.empty() || lines[count].IsComment()))
        ++count;
    lines.resize(count);
    return lines;
}

class MetadataReader
{
public:
    Metadata Read(std::string_view text)
    {
        for (const Line& line : LeadingComments(text)) {
            const MetadataLine entry = line.IsComment() ? KeyOf(line.text) : MetadataLine();
            if (entry.key == MetadataKey::None)
                continue;
            const std::string_view error = entry.value.empty() ? "Enter a value after the colon." : Store(entry);
            if (!error.empty())
                m_errors.Add(line.text, error);
        }
        m_metadata.errors = m_errors.Take();
        return std::move(m_metadata);
    }

private:
    /// Returns what is wrong with the entry.
    std::string_view Store(const MetadataLine& entry)
    {
        switch (entry.key) {
        case MetadataKey::Title:
            return StoreOnce(m_metadata.title, entry.value, "Use only one TITLE line.");
        case MetadataKey::Description:
            m_metadata.description.emplace_back(entry.value);
            return {};
        case MetadataKey::Requires:
            m_metadata.required.emplace_back(entry.value);
            return {};
        case MetadataKey::Default:
            return StoreDefault(entry.value);
        case MetadataKey::Setting:
            if (m_metadata.setting.empty() && entry.value.find_first_of(" \t") != std::string_view::npos)
                return "expected one registry value name";
            return StoreOnce(m_metadata.setting, entry.value, "a second SETTING line");
        case MetadataKey::None:
            break;
        }
        return {};
    }

    static std::string_view StoreOnce(std::string& field, std::string_view value, std::string_view errorWhenSet)
    {
        if (!field.empty())
            return errorWhenSet;
        field = value;
        return {};
    }

    std::string_view StoreDefault(std::string_view value)
    {
        if (m_defaultSeen)
            return "a second DEFAULT line";
        m_defaultSeen = true;
        const bool on = EqualsNoCase(value, "on");
        if (!on && !EqualsNoCase(value, "off"))
            return "expected on or off";
        m_metadata.defaultOn = on;
        return {};
    }

    Metadata m_metadata;
    PatchErrors m_errors;
    bool m_defaultSeen = false;
};

} // namespace

Metadata ParseMetadata(std::string_view text)
{
    return MetadataReader().Read(text);
}

std::string WithoutMetadata(std::string_view text)
{
    std::string rest;
    std::size_t end = 0;
    for (const Line& line : LeadingComments(text)) {
        if (!line.IsComment() || KeyOf(line.text).key == MetadataKey::None)
            rest += text.substr(line.begin, line.end - line.begin);
        end = line.end;
    }
    return rest.append(text.substr(end));
}

} // namespace WorldPatch
