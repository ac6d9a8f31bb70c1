#include "formats/AgentLabels.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/AgentTables.h"
#include "formats/Positions.h"

namespace {

constexpr std::size_t kMostLetters = 40;

/// The beginning of a text, in one line.
wxString Shorten(const std::string& gameText)
{
    wxString text = DecodeGameText(gameText);
    for (const char* lineEnd : {"\r\n", "\n", "\r"})
        text.Replace(lineEnd, " ");
    return text.length() > kMostLetters ? text.Left(kMostLetters - 3) + "..." : text;
}

wxString NameOr(const std::string& gameText, const char* otherwise)
{
    return gameText.empty() ? wxString(otherwise) : DecodeGameText(gameText);
}

wxString TypeName(const PrayFormat::ChunkType& type)
{
    return DecodeGameText(PrayFormat::TypeText(type));
}

} // namespace

wxString MakeAgentLabel(const AgentBlock& block)
{
    return TypeName(AgentKindType(block.kind)) + ": " + NameOr(block.name, "(unnamed)");
}

wxString MakeDescriptionLabel(const AgentDescription& description)
{
    const wxString text = description.text.empty() ? wxString("(empty)") : Shorten(description.text);
    return wxString(DescriptionLanguageName(description.language)) + ": " + text;
}

wxString MakeDependencyLabel(const AgentDependency& dependency)
{
    return DecodeGameText(dependency.file) + " (" + DependencyCategoryName(dependency.category) + ")";
}

wxString MakeOtherTagIntLabel(const std::pair<std::string, std::uint32_t>& tag)
{
    return "(int) " + DecodeGameText(tag.first) + wxString::Format(" = %u", tag.second);
}

wxString MakeOtherTagStrLabel(const std::pair<std::string, std::string>& tag)
{
    return "(str) " + DecodeGameText(tag.first) + " = '" + Shorten(tag.second) + "'";
}

wxString MakeFileLabel(const AgentFileBlock& file)
{
    return "FILE: " + DecodeGameText(file.name) + " (" + FileUtil::FormatByteSize(file.data.size()) + ")";
}

wxString MakeUnknownChunkLabel(const AgentUnknownChunk& chunk)
{
    return TypeName(chunk.type) + ": " + DecodeGameText(chunk.name) +
           wxString::Format(" (%zu bytes)", chunk.data.size());
}

wxString MakeScriptDisplayLabel(const AgentDocument& document, const AgentScriptId& script)
{
    const AgentBlock* block = ItemAt(document.blocks, script.block);
    if (!block)
        return "Script";
    const wxString name = NameOr(block->name, "Agent");
    if (script.kind == AgentScriptId::Remove)
        return name + " - Remove Script";
    if (block->installScripts.size() == 1)
        return name + " - Install Script";
    return name + wxString::Format(" - Script %d", script.index);
}
