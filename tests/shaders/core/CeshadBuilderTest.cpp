/*
 * Runs whole shader builds, from a source text to the packed bytes, and checks either the pack or
 * the stage, audience and message of the failure. Each fixture test builds through Build with the
 * tools of its own ShaderTools, which the test may swap for small shell scripts that fail, hang or
 * report something. TMPDIR is pointed at a second folder, so that whatever a build leaves behind
 * shows up when the test ends. The last test needs no build and looks only at how tools are found.
 */
#include "shaders/core/ShaderTools.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <thread>

using namespace CeshadBuilder;
using namespace std::chrono_literals;

namespace {

/// Builds with a temporary folder of its own, which must be empty again afterwards.
class CeshadBuilderTest : public testing::Test
{
protected:
    // Both folders exist by now, since members are constructed before this body runs.
    CeshadBuilderTest() { setenv("TMPDIR", temporary.Path().c_str(), 1); }
    ~CeshadBuilderTest() override
    {
        // The members still exist in the destructor body, so the folder can be looked at before it
        // is deleted. This check also covers the builds that fail or are stopped.
        EXPECT_TRUE(std::filesystem::is_empty(temporary.Path()));
        unsetenv("TMPDIR");
    }

    static Input MakeInput(std::string_view source)
    {
        // The time limit and the stop token keep their defaults; tests that need others set them
        // on the returned value.
        return {.source = std::string(source),
                .wrapper = CeshadEmbedded::kWrapperFrag,
                .tintCommon = CeshadEmbedded::kTintCommonGlsl};
    }
    Result Compile(std::string_view source) { return Build(tools.config, MakeInput(source)); }

    ShaderTools tools;
    TemporaryFolder temporary;
};

} // namespace

TEST_F(CeshadBuilderTest, PacksWhatTheCompilersMake)
{
    // The second line is the same text as a splice marker of the wrapper, and must come back
    // unchanged in the packed source. The margin is an expression without brackets, which has to
    // be worked out to 8.
    const std::string source = "#define CESHAD_BLEED 4 + 4\n//include tint_common.glsl\n" + std::string(kPlainShader);
    const Result result = Compile(source);
    ASSERT_TRUE(result.ok) << result.message << "\n" << result.detail;
    const PackInfo info = Inspect(result.pack);
    ASSERT_TRUE(info.ok) << info.error;
    EXPECT_EQ(info.glsl, source);
    EXPECT_GT(info.spirvBytes, 100u);
    EXPECT_GT(info.mslBytes, 100u);
    EXPECT_GT(info.hlslBytes, 100u);
    EXPECT_EQ(info.dxilBytes, 5u);
    EXPECT_EQ(info.dxbcBytes, 0u);
    EXPECT_EQ(info.markers.bleedTop, 8u);
}

TEST_F(CeshadBuilderTest, GivesTheShaderAllItsHelpers)
{
    // The text stops before the end of the return statement, so that each build below can add its
    // own ending, with or without the scene.
    const std::string source = "vec4 shade(vec4 texel, vec2 uv) {\n"
                               "  vec2 place = spriteUV() + spriteSize() + texelSize() + worldPos() + pixelArtUV(uv);\n"
                               "  return sampleSprite(place) * param(63) * shaderTime()";
    EXPECT_TRUE(Compile(source + "; }").ok);
    const std::string withScene = source + " + sceneBehind(sceneUV()); }";
    // Without CESHAD_SCENE the helper sceneBehind isn't declared, so the same shader fails to
    // compile until the macro is put in front of it.
    const Result refused = Compile(withScene);
    EXPECT_EQ(refused.stage, Stage::Compile);
    EXPECT_TRUE(refused.detail.Contains("sceneBehind")) << refused.detail;
    const Result result = Compile("#define CESHAD_SCENE\n" + withScene);
    ASSERT_TRUE(result.ok) << result.detail;
    EXPECT_TRUE(Inspect(result.pack).markers.scene);
}

TEST_F(CeshadBuilderTest, TellsTheAuthorWhatIsWrong)
{
    // A missing semicolon only fails in the real compilation, while an #if without its #endif
    // already fails when the macros are probed. The last source preprocesses well, but 1.5 is no
    // integer.
    const struct
    {
        const char* source;
        Stage stage;
        const char* text; ///< in what the user reads
    } cases[] = {
        {"vec4 shade(vec4 texel, vec2 uv) { return texel }", Stage::Compile, "spliced.frag:"},
        {"#if 1\n", Stage::BuildMarkers, "probe.frag"},
        {"#define CESHAD_BLEED 1.5\n", Stage::BuildMarkers, "CESHAD_BLEED is not a resolvable"},
    };
    for (const auto& [source, stage, text] : cases) {
        const Result result = Compile(source);
        EXPECT_FALSE(result.ok);
        EXPECT_EQ(result.stage, stage) << source;
        EXPECT_EQ(result.audience, Audience::User);
        // The text may be in either part, as some errors come from the compiler and others from
        // the builder itself.
        EXPECT_TRUE((result.detail + result.message).Contains(text)) << result.detail;
        EXPECT_TRUE(result.pack.empty());
    }
}

TEST_F(CeshadBuilderTest, NamesMissingCompilersAndRunsNone)
{
    const std::filesystem::path ran = tools.folder.Path() / "ran";
    // This tool exists and would leave the file "ran" if it were started, which shows that the
    // search for missing tools comes before the first run. An empty path and one that leads
    // nowhere both count as missing.
    tools.config.spirvCross = tools.Write("spirv-cross", "touch " + ran.string());
    tools.config.glslc.clear();
    tools.config.dxc = "/nowhere/dxc";
    const Result result = Compile(kPlainShader);
    EXPECT_EQ(result.stage, Stage::Tools);
    EXPECT_EQ(result.audience, Audience::Environment);
    EXPECT_EQ(result.message, "shader compiler(s) not found: glslc,dxc");
    EXPECT_FALSE(std::filesystem::exists(ran));
}

TEST_F(CeshadBuilderTest, RefusesAWrapperWithoutPlacesForTheTexts)
{
    Input input = MakeInput(kPlainShader);
    // Each wrapper has just one of the two markers, so that each message is reached on its own.
    input.wrapper = "//include user_shader.glsl";
    EXPECT_EQ(Build(tools.config, input).message, "embedded wrapper is missing the tint_common splice marker");
    input.wrapper = "//include tint_common.glsl";
    const Result result = Build(tools.config, input);
    EXPECT_EQ(result.message, "embedded wrapper is missing the user-shader splice marker");
    EXPECT_EQ(result.stage, Stage::Splice);
    EXPECT_EQ(result.audience, Audience::Internal);
}

TEST_F(CeshadBuilderTest, PrefersOneCompilerForTheOptionalPartAndCanDoWithoutTheOther)
{
    // A failure of vkd3d-compiler costs only the DXBC part; the build as a whole still succeeds.
    tools.config.vkd3dCompiler = tools.Write("vkd3d-compiler", "echo 'not built with HLSL'; exit 1");
    const Result without = Compile(kPlainShader);
    ASSERT_TRUE(without.ok) << without.message;
    EXPECT_EQ(Inspect(without.pack).dxbcBytes, 0u);

    // The script writes to a relative path, so it has to be run in the folder where the builder
    // looks for shader.dxbc. The 6 bytes are the word "second".
    tools.config.vkd3dCompiler = tools.Write("vkd3d-compiler", "printf second >shader.dxbc");
    EXPECT_EQ(Inspect(Compile(kPlainShader).pack).dxbcBytes, 6u);

    // Both compilers are set now, and 5 bytes, the word "first", mean that fxc was taken. Its
    // sixth argument is the path of the output.
    tools.config.fxc = tools.Write("fxc", "printf first >\"$6\"");
    EXPECT_EQ(Inspect(Compile(kPlainShader).pack).dxbcBytes, 5u);

    // A broken fxc fails the build, though vkd3d-compiler is still set and would deliver: there is
    // no falling back from one to the other.
    tools.config.fxc = tools.Write("fxc", "echo broken; exit 3");
    const Result result = Compile(kPlainShader);
    EXPECT_EQ(result.stage, Stage::Dxbc);
    EXPECT_EQ(result.message, "fxc failed to produce DXBC");
    EXPECT_EQ(result.detail, "broken\n");
}

TEST_F(CeshadBuilderTest, ReportsALaterCompilerAsItsOwnFault)
{
    // Writing the script again under the same name is enough, since the configuration already
    // points to that path. The message goes to the error stream and must still reach the detail.
    tools.Write("dxc", "echo 'no such model' >&2; exit 1");
    const Result failed = Compile(kPlainShader);
    EXPECT_EQ(failed.stage, Stage::Dxil);
    EXPECT_EQ(failed.audience, Audience::Internal);
    EXPECT_EQ(failed.detail, "no such model\n");

    // Success without an output file is only noticed when the file is read, hence another stage
    // than for a compiler that fails.
    tools.Write("dxc", "exit 0");
    const Result silent = Compile(kPlainShader);
    EXPECT_EQ(silent.stage, Stage::InputOutput);
    EXPECT_TRUE(silent.message.StartsWith("DXIL output missing: ")) << silent.message;
}

TEST_F(CeshadBuilderTest, EndsACompilerThatNeverEnds)
{
    tools.config.glslc = tools.Write("glslc", "sleep 1000");
    Input input = MakeInput(kPlainShader);
    input.toolTimeLimit = 300ms;
    const Result result = Build(tools.config, input);
    EXPECT_FALSE(result.ok);
    EXPECT_EQ(result.audience, Audience::Waiting);
    EXPECT_TRUE(result.detail.Contains("took too long")) << result.detail;

    std::stop_source stop;
    // With an hour as the limit, only the stop request can end the build in time.
    input.toolTimeLimit = 1h;
    input.stop = stop.get_token();
    // The request may come before or during the build, and either way it must end. The thread is
    // declared after the stop source, so it is joined before the source goes away.
    const std::jthread stopper([&stop] { stop.request_stop(); });
    EXPECT_FALSE(Build(tools.config, input).ok);
}

TEST_F(CeshadBuilderTest, EndsACompilerThatTakesAllMemory)
{
    const std::filesystem::path huge = tools.folder.Write("huge.glsl", "");
    // Growing the file gives it 1 GiB of zeros without writing them. It lies in the folder of the
    // tools, so the check for leftovers isn't disturbed.
    std::filesystem::resize_file(huge, 1 << 30);
    Input input = MakeInput("#include \"" + huge.string() + "\"\n" + std::string(kPlainShader));
    // Keeps the time limit from ending the compiler first, which would give another audience.
    input.toolTimeLimit = 1h;
    const Result result = Build(tools.config, input);
    EXPECT_FALSE(result.ok);
    EXPECT_EQ(result.audience, Audience::User);
    EXPECT_TRUE(result.detail.Contains("out of memory")) << result.detail;
}

TEST_F(CeshadBuilderTest, WorksWhereNobodyElseCanLook)
{
    const std::filesystem::path note = tools.folder.Path() / "rights";
    // The script notes the rights of the folder it runs in, outside that folder, so the note can
    // be read after the build. 700 lets only the owner in. The failing exit ends the build there.
    tools.Write("dxc", "stat -c %a . >" + note.string() + "; exit 1");
    EXPECT_FALSE(Compile(kPlainShader).ok);
    EXPECT_EQ(tools.folder.Read("rights"), "700\n");
}

TEST_F(CeshadBuilderTest, NeedsATemporaryFolder)
{
    // A device is no folder, so nothing can be created below it, whoever runs the test.
    setenv("TMPDIR", "/dev/null", 1);
    const Result result = Compile(kPlainShader);
    EXPECT_EQ(result.message, "could not create a temporary directory");
    EXPECT_EQ(result.audience, Audience::Environment);
}

TEST(ShaderTools, AreLookedForOnThePath)
{
    ShaderTools tools;
    // Copied into a string, because setenv may invalidate the text that getenv returned, and the
    // old value is needed to restore the variable for later tests.
    const std::string path = std::getenv("PATH");
    setenv("PATH", (tools.folder.Path().string() + ":" + path).c_str(), 1);
    EXPECT_EQ(FindTools().dxc, tools.folder.Path() / "dxc");
    setenv("PATH", path.c_str(), 1);
}
