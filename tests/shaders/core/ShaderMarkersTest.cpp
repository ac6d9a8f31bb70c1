/*
 * Follows the margins and the scene flag of a shader from its macros to numbers. BuildProbeSource
 * adds marked lines behind the source, a preprocessor would replace the macros in them, and
 * ReadBuildMarkers finds the marks in its output and evaluates what stands between them. No
 * preprocessor runs here: Probe writes the text that one would give. The evaluator is also tested
 * alone, with overflow and deep nesting.
 */
#include "shaders/core/ShaderMarkers.h"

#include "shaders/core/IntExprEval.h"

#include <gtest/gtest.h>

#include <limits>
#include <optional>

using namespace CeshadBuilder;

namespace {

std::optional<std::int64_t> Evaluate(std::string_view text)
{
    // bitOr is the outermost rule of the grammar and stops where it can't go on. Only the check
    // for the end turns a rest, as in "8 px", into a failure.
    IntExprEval expression(text);
    std::int64_t value = 0;
    const bool ok = expression.bitOr(value);
    expression.skipWs();
    return ok && expression.AtEnd() ? std::optional(value) : std::nullopt;
}

std::string Repeat(std::string_view text, int count)
{
    std::string result;
    while (count-- > 0)
        result += text;
    return result;
}

std::string Probe(const std::string& key, const std::string& value)
{
    // The line directive in front stands for what preprocessors mix into their output, which the
    // reader has to skip.
    return "#line 3\n__PROBE_" + key + "__ " + value + " __PROBEEND__\n";
}

} // namespace

TEST(IntExprEval, FollowsTheRulesOfThePreprocessor)
{
    constexpr std::int64_t kLargest = std::numeric_limits<std::int64_t>::max();
    // Sums bind tighter than shifts: 2 << 3 + 16 is 2 << 19, not 32. A leading zero doesn't mean
    // octal, so 010 is 10. The smallest number can only be reached by subtracting, as
    // 9223372036854775808 doesn't fit by itself. Nesting ends at 256 levels, for signs as for
    // brackets, which keeps a million of them from using up the stack; a long sum isn't nested and
    // may have 100,001 terms.
    const struct
    {
        std::string text;
        // Empty where the evaluator must refuse the text.
        std::optional<std::int64_t> value;
    } cases[] = {
        {" 8 ", 8},
        {"(2 << 3) + 0x10u", 32},
        {"2 << 3 + 0X10U", 2 << 19},
        {"010", 10},
        {"1 | 6 ^ 3 & 2", 1 | (6 ^ (3 & 2))},
        {"20 - 4 - 3 * 2", 10},
        {"-7 / 2", -3},
        {"-7 % 3", -1},
        {"-8 >> 1", -4},
        {"- ~ + 4", 5},
        {"-1 << 62", -(std::int64_t{1} << 62)},
        {"9223372036854775807", kLargest},
        {"-9223372036854775807 - 1", -kLargest - 1},
        // No value, or none that fits.
        {"", {}},
        {"1.5", {}},
        {"0x", {}},
        {"0x-5", {}},
        {"8 px", {}},
        {"(4", {}},
        {"4)", {}},
        {"4 / 0", {}},
        {"4 % 0", {}},
        {"(-9223372036854775807 - 1) / -1", {}},
        {"(-9223372036854775807 - 1) % -1", {}},
        {"-(-9223372036854775807 - 1)", {}},
        {"9223372036854775808", {}},
        {"9223372036854775807 + 1", {}},
        {"1 << 63", {}},
        {"2 << 62", {}},
        {"1 >> -1", {}},
        // Not known.
        {"1 || 0", {}},
        {"1 && 1", {}},
        {"1 < 2", {}},
        {"!1", {}},
        {"1 == 1", {}},
        // As deep as allowed, and deeper.
        {Repeat("(", 256) + "1" + Repeat(")", 256), 1},
        {Repeat("(", 257) + "1" + Repeat(")", 257), {}},
        {Repeat("-", 256) + "1", 1},
        {Repeat("~(", 1'000'000), {}},
        {Repeat("1+", 100'000) + "1", 100'001},
    };
    for (const auto& [text, value] : cases)
        EXPECT_EQ(Evaluate(text), value) << text.substr(0, 60);
}

TEST(ShaderMarkers, AreAskedForBehindTheSource)
{
    // The version has to come before the source, the probes after it, where all macros of the
    // source are defined. The #ifdef leaves out the probe of a macro that isn't.
    const std::string probe = BuildProbeSource("void f();");
    EXPECT_TRUE(probe.starts_with("#version 450\nvoid f();\n// "));
    EXPECT_NE(probe.find("#ifdef CESHAD_BLEED_LEFT\n__PROBE_L__ CESHAD_BLEED_LEFT __PROBEEND__\n#endif\n"),
              std::string::npos);

    // A source with its own version keeps it in front, even behind blank lines or a comment; a
    // lone carriage return ends that comment.
    for (const char* source : {"#version 310 es\n", "// text\r \t#version", "\n\n  #version\t450"})
        EXPECT_TRUE(BuildProbeSource(source).starts_with(source)) << source;
    // A longer word, or a directive that doesn't start its line, isn't a version, so one is added.
    for (const std::string& source :
         {std::string("#versions 450"), std::string("x #version 450"), std::string(), Repeat(" \n", 1'000'000)})
        EXPECT_TRUE(BuildProbeSource(source).starts_with("#version 450\n")) << source.substr(0, 60);
}

TEST(ShaderMarkers, GiveEachSideItsMargin)
{
    BuildMarkers markers;
    wxString error;
    // An unfinished mark in the shader's own text is no error and sets nothing.
    ASSERT_TRUE(ReadBuildMarkers("float __PROBE_;", markers, error));
    EXPECT_FALSE(markers.scene);
    EXPECT_EQ(markers.bleedLeft, 0u);

    // BASE counts for the sides without a value of their own, so left and right get 8. The 0 for
    // the top is a real value and isn't replaced by it, and 5000 is cut to 4096.
    const std::string text =
        Probe("SCENE", "") + Probe("BASE", "8") + Probe("T", "0") + Probe("B", "5000") + Repeat("x", 3'000'000);
    ASSERT_TRUE(ReadBuildMarkers(text, markers, error)) << error;
    EXPECT_TRUE(markers.scene);
    EXPECT_EQ(markers.bleedLeft, 8u);
    EXPECT_EQ(markers.bleedTop, 0u);
    EXPECT_EQ(markers.bleedRight, 8u);
    EXPECT_EQ(markers.bleedBottom, 4096u);
}

TEST(ShaderMarkers, NameTheMacroThatIsWrong)
{
    BuildMarkers markers;
    wxString error;
    // The message must name the macro that the author wrote, not the key of the probe: BASE is
    // CESHAD_BLEED and L is CESHAD_BLEED_LEFT.
    EXPECT_FALSE(ReadBuildMarkers(Probe("BASE", "-1"), markers, error));
    EXPECT_EQ(error, "CESHAD_BLEED resolves to a negative value");
    EXPECT_FALSE(ReadBuildMarkers(Probe("L", "1.5"), markers, error));
    EXPECT_EQ(error, "CESHAD_BLEED_LEFT is not a resolvable integer constant (use a plain decimal)");
}
