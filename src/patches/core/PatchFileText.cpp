#include "patches/core/PatchFileText.h"

#include "core/TextUtil.h"
#include "patches/core/PatchGenerator.h"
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

/// Whether each span alone says the same as the operation that was read from it.
bool AreSound(std::string_view text, const WorldPatch::PatchReading& reading)
{
    for (std::size_t i = 0; i < reading.spans.size(); ++i) {
        const OpSpan& span = reading.spans[i];
        const auto alone = WorldPatch::ParsePatch(text.substr(span.begin, span.end - span.begin)).ops;
        if (alone.size() != 1 || !PatchGenerator::SameOp(alone.front(), reading.file.ops[i]))
            return false;
    }
    return true;
}

/// Takes an operation out. Where it stood between blank lines, one of them goes with it.
void Cut(std::string& text, const OpSpan& span)
{
    const std::size_t nextLine = text.find('\n', span.end);
    const std::size_t tailEnd = nextLine == std::string::npos ? text.size() : nextLine + 1;
    const bool isTailBlank = Trim(std::string_view(text).substr(span.end, tailEnd - span.end)).empty();
    std::size_t begin = span.begin;
    std::size_t end = span.end;
    if (begin == 0) {
        end = isTailBlank ? tailEnd : end;
    } else if (isTailBlank) {
        const std::size_t lineBefore = begin < 2 ? std::string::npos : text.rfind('\n', begin - 2);
        const std::size_t head = lineBefore == std::string::npos ? 0 : lineBefore + 1;
        if (Trim(std::string_view(text).substr(head, begin - head)).empty())
            begin = head;
    }
    text.erase(begin, end - begin);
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

std::optional<std::string> ReplaceOps(std::string_view text, std::string_view classifier, std::string_view opText)
{
    const WorldPatch::PatchReading reading = WorldPatch::ReadPatch(text);
    std::vector<OpSpan> spans;
    for (std::size_t i = 0; i < reading.spans.size(); ++i) {
        if (reading.file.ops[i].classifier == classifier)
            spans.push_back(reading.spans[i]);
    }
    if (spans.empty() || !AreSound(text, reading))
        return std::nullopt;

    std::string result(text);
    for (std::size_t i = spans.size(); --i > 0;)
        Cut(result, spans[i]);
    const OpSpan& first = spans.front();
    return result.replace(first.begin, first.end - first.begin, WithNewlines(opText, NewlineOf(text)));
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
