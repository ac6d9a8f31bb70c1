#include "patches/core/PatchFileText.h"

#include "core/TextUtil.h"
#include "patches/core/PatchReader.h"

#include <algorithm>
#include <tuple>

namespace PatchFileText {

namespace {

std::vector<std::string> OneLineEach(const std::vector<std::string>& values)
{
    std::vector<std::string> lines;
    for (const std::string& value : values) {
        if (std::string line = OneLine(value); !line.empty())
            lines.push_back(std::move(line));
    }
    return lines;
}

bool SaysTheSame(const WorldPatch::Metadata& a, const WorldPatch::Metadata& b)
{
    const auto fields = [](const WorldPatch::Metadata& metadata) {
        return std::tie(metadata.title, metadata.description, metadata.required, metadata.defaultOn, metadata.setting);
    };
    return fields(a) == fields(b);
}

/// Whether the last of the text's lines, all of which are ended, is blank.
bool EndsWithBlankLine(std::string_view text)
{
    text.remove_suffix(1);
    return Trim(text.substr(text.rfind('\n') + 1)).empty();
}

} // namespace

void Follow(std::string_view text, std::vector<OpSpan>& spans, std::size_t& insertAt)
{
    WorldPatch::PatchReading reading = WorldPatch::ReadPatch(text);
    spans = std::move(reading.spans);
    insertAt = reading.insertAt;
}

std::string AddOp(std::string_view text, std::string_view opText)
{
    const std::size_t at = WorldPatch::ReadPatch(text).insertAt;
    const std::string_view newline = NewlineOf(text);
    std::string result(text.substr(0, at));
    if (!result.empty()) {
        if (!result.ends_with('\n'))
            result += newline;
        if (!EndsWithBlankLine(result))
            result += newline;
    }
    result += WithNewlines(opText, newline);
    if (at < text.size())
        result.append(newline).append(text.substr(at));
    return result;
}

std::string WithMetadata(std::string_view text, const WorldPatch::Metadata& metadata)
{
    const WorldPatch::Metadata wanted{OneLine(metadata.title),        OneLineEach(metadata.description),
                                      OneLineEach(metadata.required), metadata.defaultOn,
                                      OneLine(metadata.setting),      {}};
    const WorldPatch::Metadata present = WorldPatch::ParseMetadata(text);
    if (present.errors.empty() && SaysTheSame(present, wanted))
        return std::string(text);

    const std::string_view newline = NewlineOf(text);
    std::string header;
    const auto add = [&](std::string_view key, std::string_view value) {
        if (!value.empty())
            header.append("* ").append(key).append(": ").append(value).append(newline);
    };
    add("TITLE", wanted.title);
    for (const std::string& paragraph : wanted.description)
        add("DESCRIPTION", paragraph);
    for (const std::string& file : wanted.required)
        add("REQUIRES", file);
    add("DEFAULT", wanted.defaultOn ? "" : "off");
    add("SETTING", wanted.setting);
    return header + WorldPatch::WithoutMetadata(text);
}

std::string_view NewlineOf(std::string_view text)
{
    const std::size_t feed = text.find('\n');
    const bool carriageReturn = feed != std::string_view::npos && feed > 0 && text[feed - 1] == '\r';
    return carriageReturn ? "\r\n" : "\n";
}

std::string WithNewlines(std::string_view text, std::string_view newline)
{
    std::string result;
    result.reserve(text.size());
    for (char c : text) {
        if (c == '\n')
            result += newline;
        else
            result += c;
    }
    return result;
}

std::string OneLine(std::string_view value)
{
    std::string line(value);
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return std::string(Trim(line));
}

} // namespace PatchFileText
