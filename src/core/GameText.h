#pragma once

#include <wx/string.h>

#include <cstdint>
#include <string>
#include <string_view>

/// Text as the games store and exchange it: one Windows-1252 byte a character. This is the only place where game
/// text and interface text become each other. Every byte string survives decoding and encoding unchanged.

wxString DecodeGameText(std::string_view bytes);

/// The text of a whole file: UTF-8 or UTF-16 where a byte-order mark says so, otherwise game text.
wxString DecodeGameTextFile(std::string_view bytes);

/// The largest text file that is read. An editor needs many times its size, and all of a game's scripts together are
/// smaller.
inline constexpr std::uint64_t kMaxTextFileSize = 16 << 20;

/// Reads a text file. On failure `text` stays as it was and `error` says why.
bool ReadGameTextFile(const wxString& path, wxString& text, wxString& error);

/// False when the games can't store some character; `bytes` then stays as it was, and `unmappable` receives each such
/// character once.
bool EncodeGameText(const wxString& text, std::string& bytes, wxString* unmappable = nullptr);

/// Writes a text file as game text, or not at all.
bool WriteGameTextFile(const wxString& path, const wxString& text, wxString& error);

/// The text with line feeds at the end of its lines, whatever stood there.
wxString NormalizeLineEndings(const wxString& text);

/// What to tell the user about characters that `EncodeGameText` refused.
wxString UnmappableGameTextMessage(const wxString& unmappable);
