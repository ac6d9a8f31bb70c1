#include "shaders/core/ShaderAgent.h"

#include "core/GameText.h"
#include "formats/Fail.h"
#include "formats/PrayTagBlock.h"

#include <algorithm>

namespace {

constexpr char kExtension[] = ".ceshad";
constexpr std::size_t kLongestName = 120; ///< in bytes; with its extension it still fits into an agent file
constexpr std::uint32_t kShaderCategory = 12;

bool CanStandInName(wxUniChar c)
{
    const bool isControl = c < 0x20 || (c >= 0x7F && c < 0xA0);
    return !isControl && c != '/' && c != '\\' && c != '"';
}

} // namespace

wxString SafeShaderName(const wxString& entered)
{
    wxString name = entered.Lower();
    name.Trim(true).Trim(false);
    wxString withoutExtension;
    return name.EndsWith(kExtension, &withoutExtension) ? withoutExtension : name;
}

bool CheckShaderName(const wxString& name, wxString& error)
{
    if (name.empty())
        return Fail(error, "Enter a shader name first.");
    if (name == "." || name == ".." || !std::ranges::all_of(name, CanStandInName))
        return Fail(error, "The shader's name can't be used: slashes, quotes and control characters aren't allowed.");
    if (name.utf8_string().size() > kLongestName)
        return Fail(error, wxString::Format("The shader's name is too long. It can have %zu bytes.", kLongestName));
    std::string bytes;
    wxString unmappable;
    return EncodeGameText(name, bytes, &unmappable) || Fail(error, UnmappableGameTextMessage(unmappable));
}

bool MakeShaderAgent(const wxString& name, std::span<const std::uint8_t> pack,
                     std::vector<PrayFormat::PrayChunk>& chunks, wxString& error)
{
    std::string shader;
    if (!CheckShaderName(name, error) || !EncodeGameText(name, shader))
        return false;
    const std::string file = shader + kExtension;
    const std::string agent = shader + " shader";

    PrayFormat::PrayTagBlock tags;
    tags.SetInt("Agent Type", 0);
    tags.SetString("Agent Description", "User shader pack: " + shader);
    tags.SetInt("Script Count", 1);
    tags.SetString("Script 1", "* Installs " + file + " into the game's Shaders directory.\nsetv va00 pray deps \"" +
                                   agent + "\" 1\n");
    tags.SetInt("Dependency Count", 1);
    tags.SetString("Dependency 1", file);
    tags.SetInt("Dependency Category 1", kShaderCategory);
    chunks = {{{'D', 'S', 'A', 'G'}, agent, PrayFormat::SerializeTagBlock(tags), true},
              {{'F', 'I', 'L', 'E'}, file, ChunkData::Bytes(pack.begin(), pack.end()), true}};
    return true;
}
