#pragma once

#include "scriptorium/ScriptLibrary.h"

#include <optional>
#include <string>
#include <string_view>

/// A file of a bootstrap folder, whose event scripts are read and changed one by one. Texts are UTF-8.
///
/// Each change is written at once, or not at all: then the file stays as it is, and `error` says why. It touches no
/// byte of the other scripts. Nothing is written over what another program has made of the file since it was read.
class BootstrapFile
{
public:
    /// A file that isn't there yet is empty.
    explicit BootstrapFile(const wxString& path) : m_path(path) {}

    bool Read(wxString& error);

    const wxString& GetPath() const { return m_path; }
    /// Of several scripts with the same key, the last one counts, as a game runs them in order.
    ScriptLibrary GetScripts() const;
    std::optional<std::string> FindScript(const ScriptKey& key) const;

    /// The text must have one script and nothing else. The script in the file keeps its key.
    bool Replace(const ScriptKey& key, std::string_view script, wxString& error);
    /// Takes the script out, with the comments right above it.
    bool Remove(const ScriptKey& key, wxString& error);
    /// Adds a script at the end.
    bool Add(std::string_view script, wxString& error);

private:
    enum class Encoding
    {
        GameText,
        Utf8,
        Utf16, ///< only read
    };

    std::string Decode(const std::string& text) const;
    bool Encode(std::string_view script, std::string& text, wxString& error) const;
    /// Whether the file is still what was read.
    bool IsUnchanged() const;
    bool Write(const std::optional<std::string>& text, wxString& error);

    wxString m_path;
    std::string m_mark; ///< that begins the file and tells its encoding; no part of its text
    std::string m_text; ///< as it is stored, or UTF-8 when that is UTF-16
    Encoding m_encoding = Encoding::GameText;
};
