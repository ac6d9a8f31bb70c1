#include "scriptorium/BootstrapFile.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/Utf8Text.h"
#include "scriptorium/BootstrapText.h"

#include <algorithm>
#include <filesystem>
#include <vector>

namespace {

/// Whether a text is the same in all encodings, as most scripts are.
bool IsAscii(std::string_view text)
{
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

} // namespace

bool BootstrapFile::Read(wxString& error)
{
    std::vector<std::uint8_t> data;
    if (!FileUtil::ReadFile(m_path, data, error, kMaxTextFileSize))
        return false;
    const std::string_view bytes = FileUtil::AsText(data);
    m_mark.clear();
    m_encoding = Encoding::GameText;
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF")) {
        m_encoding = Encoding::Utf16;
        m_text = DecodeGameTextFile(bytes).utf8_string();
        return true;
    }
    if (bytes.starts_with(kUtf8Mark)) {
        m_mark = kUtf8Mark;
        if (IsUtf8(bytes))
            m_encoding = Encoding::Utf8;
    }
    m_text = bytes.substr(m_mark.size());
    return true;
}

ScriptLibrary BootstrapFile::GetScripts() const
{
    ScriptLibrary scripts;
    for (const ScriptBlock& block : FindScriptBlocks(m_text))
        scripts[block.key] = {Decode(ReadScript(block)), m_path};
    return scripts;
}

std::optional<std::string> BootstrapFile::FindScript(const ScriptKey& key) const
{
    const std::vector<ScriptBlock> blocks = FindScriptBlocks(m_text);
    const ScriptBlock* block = FindScriptBlock(blocks, key);
    return block ? std::optional(Decode(ReadScript(*block))) : std::nullopt;
}

bool BootstrapFile::Replace(const ScriptKey& key, std::string_view script, wxString& error)
{
    std::string text;
    return Encode(script, text, error) && Write(ReplaceScript(m_text, key, text), error);
}

bool BootstrapFile::Remove(const ScriptKey& key, wxString& error)
{
    return Write(RemoveScript(m_text, key), error);
}

bool BootstrapFile::Add(std::string_view script, wxString& error)
{
    if (m_text.find('\0') != std::string::npos) {
        error = m_path + " isn't a text file.";
        return false;
    }
    std::string text;
    return Encode(script, text, error) && Write(AddScript(m_text, text), error);
}

std::string BootstrapFile::Decode(const std::string& text) const
{
    return m_encoding == Encoding::GameText && !IsAscii(text) ? DecodeGameText(text).utf8_string() : text;
}

bool BootstrapFile::Encode(std::string_view script, std::string& text, wxString& error) const
{
    text = script;
    wxString unmappable;
    if (m_encoding != Encoding::GameText ||
        EncodeGameText(wxString::FromUTF8(script.data(), script.size()), text, &unmappable))
        return true;
    error = UnmappableGameTextMessage(unmappable);
    return false;
}

bool BootstrapFile::IsUnchanged() const
{
    std::error_code ignored;
    if (!std::filesystem::exists(FileUtil::ToNativePath(m_path), ignored))
        return m_mark.empty() && m_text.empty();
    std::vector<std::uint8_t> data;
    wxString error;
    return FileUtil::ReadFile(m_path, data, error, kMaxTextFileSize) && FileUtil::AsText(data) == m_mark + m_text;
}

bool BootstrapFile::Write(const std::optional<std::string>& text, wxString& error)
{
    if (m_encoding == Encoding::Utf16) {
        error = m_path + " is stored as UTF-16, which the games can't read.";
        return false;
    }
    if (!text) {
        error = "Other scripts in " + m_path + " would change with it. Is a quote or bracket missing?";
        return false;
    }
    if (!IsUnchanged()) {
        error = "Another program changed the file while it was being saved: " + m_path;
        return false;
    }
    if (!FileUtil::AtomicWrite(m_path, FileUtil::AsBytes(m_mark + *text), error))
        return false;
    m_text = *text;
    return true;
}
