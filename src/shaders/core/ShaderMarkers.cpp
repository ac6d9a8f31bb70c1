#include "shaders/core/ShaderMarkers.h"

#include "core/TextUtil.h"
#include "shaders/core/IntExprEval.h"

#include <algorithm>
#include <optional>

namespace CeshadBuilder {

namespace {

constexpr std::int64_t kLargestBleed = 4096;
constexpr std::string_view kEnd = "__PROBEEND__";

struct Marker
{
    std::string_view key;
    std::string_view macro;
};

constexpr Marker kSyms[] = {
    {"SCENE", "CESHAD_SCENE"}, {"BASE", "CESHAD_BLEED"},    {"L", "CESHAD_BLEED_LEFT"},
    {"T", "CESHAD_BLEED_TOP"}, {"R", "CESHAD_BLEED_RIGHT"}, {"B", "CESHAD_BLEED_BOTTOM"},
};

std::string StartOf(const Marker& marker)
{
    return "__PROBE_" + std::string(marker.key) + "__";
}

/// Whether a line says which version of the language the shader is written in.
bool IsVersionLine(std::string_view line)
{
    constexpr std::string_view kDirective = "#version";
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    return line.starts_with(kDirective) && (line.size() == kDirective.size() || !IsNameByte(line[kDirective.size()]));
}

bool HasVersion(std::string_view source)
{
    while (true) {
        const std::size_t end = source.find_first_of("\r\n");
        if (IsVersionLine(source.substr(0, end)))
            return true;
        if (end == std::string_view::npos)
            return false;
        source.remove_prefix(end + 1);
    }
}

/// What stands for the macro; nothing when it isn't defined.
std::optional<std::string_view> FindValue(std::string_view preprocessed, const Marker& marker)
{
    const std::string start = StartOf(marker);
    const std::size_t found = preprocessed.find(start);
    if (found == std::string_view::npos)
        return std::nullopt;
    const std::string_view rest = preprocessed.substr(found + start.size());
    const std::size_t end = rest.find(kEnd);
    return end == std::string_view::npos ? std::nullopt : std::optional(rest.substr(0, end));
}

/// Leaves the margin as it is when the macro isn't defined.
bool ReadBleed(std::string_view preprocessed, const Marker& marker, std::uint32_t& bleed, wxString& error)
{
    const std::optional<std::string_view> text = FindValue(preprocessed, marker);
    if (!text)
        return true;
    const wxString name = wxString::FromAscii(marker.macro.data(), marker.macro.size());
    IntExprEval expression(*text);
    std::int64_t value = 0;
    const bool isNumber = expression.bitOr(value);
    expression.skipWs();
    if (!isNumber || !expression.AtEnd())
        error = name + " is not a resolvable integer constant (use a plain decimal)";
    else if (value < 0)
        error = name + " resolves to a negative value";
    else
        bleed = static_cast<std::uint32_t>(std::min(value, kLargestBleed));
    return error.empty();
}

} // namespace

std::string BuildProbeSource(std::string_view source)
{
    std::string probe = HasVersion(source) ? "" : "#version 450\n";
    probe += source;
    probe += "\n// ceshad build probe (appended)\n";
    for (const Marker& marker : kSyms) {
        const std::string macro(marker.macro);
        probe += "#ifdef " + macro + "\n" + StartOf(marker) + " " + macro + " " + std::string(kEnd) + "\n#endif\n";
    }
    return probe;
}

bool ReadBuildMarkers(std::string_view preprocessed, BuildMarkers& markers, wxString& error)
{
    const auto& [scene, base, left, top, right, bottom] = kSyms;
    error.clear();
    std::uint32_t bleed = 0;
    if (!ReadBleed(preprocessed, base, bleed, error))
        return false;
    markers = {FindValue(preprocessed, scene).has_value(), bleed, bleed, bleed, bleed};
    return ReadBleed(preprocessed, left, markers.bleedLeft, error) &&
           ReadBleed(preprocessed, top, markers.bleedTop, error) &&
           ReadBleed(preprocessed, right, markers.bleedRight, error) &&
           ReadBleed(preprocessed, bottom, markers.bleedBottom, error);
}

} // namespace CeshadBuilder
