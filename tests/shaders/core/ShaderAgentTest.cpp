/*
 * Checks the names that a shader may have and the agent file that carries its pack into a game.
 * Names are first brought into one form, then checked for what a path, a script and the text
 * encoding of the games can take. The agent is written to bytes and read back before its chunks
 * and tags are compared, so the tests cover what a game would find in the file.
 */
#include "shaders/core/ShaderAgent.h"

#include "core/FileUtil.h"
#include "formats/PrayTagBlock.h"

#include <gtest/gtest.h>

TEST(ShaderName, IsWhatScriptsCallTheShader)
{
    // Spaces around the name, capitals and the extension go, the last in any case of letters;
    // spaces inside stay. Nothing but an extension leaves an empty name, which CheckShaderName
    // refuses.
    EXPECT_EQ(SafeShaderName("  Glow.CESHAD "), "glow");
    EXPECT_EQ(SafeShaderName("Water Glow"), "water glow");
    EXPECT_EQ(SafeShaderName(" .ceshad"), "");
}

TEST(ShaderName, CantLeadElsewhereOrBreakAScript)
{
    wxString error;
    EXPECT_FALSE(CheckShaderName("", error));
    EXPECT_EQ(error, "Enter a shader name first.");
    // The length of 3 keeps the null character inside its name. The limit is 120: one x more is
    // refused, and so are 61 é, which take 122 bytes in UTF-8.
    for (const wxString& name :
         {wxString("a/b"), wxString("a\\b"), wxString("a\"b"), wxString("a\nb"), wxString("."), wxString(".."),
          wxString("a\0b", 3), wxString::FromUTF8("a\x7f"), wxString('x', 121), wxString(wxUniChar(0xE9), 61)})
        EXPECT_FALSE(CheckShaderName(name, error)) << name;
    EXPECT_FALSE(CheckShaderName(wxString::FromUTF8("звезда"), error));
    EXPECT_TRUE(error.Contains("Creatures can't store them")) << error;
    // Three dots are an ordinary name, unlike one or two, which mean folders.
    for (const wxString& name :
         {wxString("sparkle"), wxString("..."), wxString("a b's"), wxString('x', 120), wxString::FromUTF8("été")})
        EXPECT_TRUE(CheckShaderName(name, error)) << name;
}

TEST(ShaderAgent, BringsThePackAndInstallsIt)
{
    // A zero and a 255 show that the pack is carried as bytes and not as text.
    const std::vector<std::uint8_t> pack = {'p', 0, 255};
    std::vector<PrayFormat::PrayChunk> chunks;
    wxString error;
    ASSERT_TRUE(MakeShaderAgent(wxString::FromUTF8("été"), pack, chunks, error)) << error;

    std::vector<std::uint8_t> bytes;
    ASSERT_TRUE(PrayFormat::WriteBytes(std::span<const PrayFormat::PrayChunk>(chunks), bytes, error)) << error;
    // Reads into the same vector, whose old chunks must be replaced: two are expected afterwards,
    // not four.
    ASSERT_TRUE(PrayFormat::ReadBytes(bytes, chunks, error)) << error;
    ASSERT_EQ(chunks.size(), 2u);
    EXPECT_EQ(PrayFormat::TypeText(chunks[0].type), "DSAG");
    // Each é is the single byte E9 here, not the two bytes of UTF-8. The script below asks for
    // this chunk by its name, so the two must stay the same.
    EXPECT_EQ(chunks[0].name, "\xE9t\xE9 shader");
    EXPECT_TRUE(chunks[0].compressed);
    EXPECT_EQ(PrayFormat::TypeText(chunks[1].type), "FILE");
    EXPECT_EQ(chunks[1].name, "\xE9t\xE9.ceshad");
    EXPECT_EQ(chunks[1].data, pack);

    PrayFormat::PrayTagBlock tags;
    ASSERT_TRUE(PrayFormat::ParseTagBlock(chunks[0].data, tags, error));
    // Comparing whole vectors also fixes the order of the tags and rules out extra ones.
    const std::vector<PrayFormat::PrayTagBlock::IntTag> numbers = {
        {"Agent Type", 0}, {"Script Count", 1}, {"Dependency Count", 1}, {"Dependency Category 1", 12}};
    EXPECT_EQ(tags.ints, numbers);
    const std::vector<PrayFormat::PrayTagBlock::StringTag> texts = {
        {"Agent Description", "User shader pack: \xE9t\xE9"},
        {"Script 1", "* Installs \xE9t\xE9.ceshad into the game's Shaders directory.\n"
                     "setv va00 pray deps \"\xE9t\xE9 shader\" 1\n"},
        {"Dependency 1", "\xE9t\xE9.ceshad"}};
    EXPECT_EQ(tags.strings, texts);
}

TEST(ShaderAgent, RefusesANameThatTheGamesCantStore)
{
    std::vector<PrayFormat::PrayChunk> chunks;
    wxString error;
    EXPECT_FALSE(MakeShaderAgent(wxString::FromUTF8("звезда"), {}, chunks, error));
    EXPECT_TRUE(error.Contains("Creatures can't store them")) << error;
    // The name is checked here too, so a caller that skipped CheckShaderName can't get a path into
    // the agent.
    EXPECT_FALSE(MakeShaderAgent("../glow", {}, chunks, error));
    EXPECT_TRUE(chunks.empty());
}
