#pragma once

#include <wx/string.h>

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

/// Whole files in and out. Errors are texts to show; nothing is thrown.
namespace FileUtil {

void PutU16(std::vector<std::uint8_t>& buffer, std::uint16_t value);
void PutU32(std::vector<std::uint8_t>& buffer, std::uint32_t value);
void PutBytes(std::vector<std::uint8_t>& buffer, std::span<const std::uint8_t> bytes);
void PutBytes(std::vector<std::uint8_t>& buffer, std::string_view bytes);

/// \name A path as text, and back. Every name survives this, even one that isn't UTF-8.
/// @{
std::filesystem::path ToNativePath(const wxString& path);
wxString FromNativePath(const std::filesystem::path& path);
/// @}

/// The path from the root, without "." and "..". Relative ones may begin with "~". Symbolic links stay.
wxString AbsolutePath(const wxString& path);

/// Whether both paths lead to the same existing file.
bool IsSameFile(const wxString& a, const wxString& b);

/// Text from bytes that should be UTF-8. When they aren't, all of them are read as ISO-8859-1.
wxString DecodeUtf8OrLatin1(const void* data, std::size_t length);

/// Whether a name from outside names a file in just the folder where it is looked for: no separators, not "." or "..".
bool IsPlainFileName(std::string_view name);

/// A name from outside as a path inside a folder, which may lead into folders below that. Nothing when it leads out.
std::optional<std::filesystem::path> InsideFolder(const wxString& name);

/// The largest file that is read. What the games and their users have is far smaller.
inline constexpr std::uint64_t kMaxFileSize = 256 << 20;

/// Reads a regular file whole. Folders, pipes and devices are refused, and so is a larger file.
bool ReadFile(const wxString& path, std::vector<std::uint8_t>& buffer, wxString& error,
              std::uint64_t maxSize = kMaxFileSize);

/// Reads the first bytes of such a file, or all of it when it is shorter.
bool ReadBeginning(const wxString& path, std::uint64_t length, std::vector<std::uint8_t>& buffer, wxString& error);

/// Does the work of reading and understanding a file. Running out of memory there is a read error.
bool ReadWithinMemory(wxString& error, const std::function<bool()>& read);

/// What to tell a user whose file couldn't be opened for this reason.
wxString OpenFailure(const wxString& path, const wxString& error);

/// Replaces a file, or creates it, so that at every moment it holds either all of the old bytes or all of the new
/// ones. A symbolic link stays and its target is replaced. Who may use the file stays as it was. What another program
/// writes at the same moment isn't replaced.
bool AtomicWrite(const wxString& path, std::span<const std::uint8_t> data, wxString& error);

/// What `AtomicWrite` adds to a file's name while it writes: ".", six letters and ".tmp".
inline constexpr std::size_t kUnfinishedEndingLength = 11;

/// Removes what `AtomicWrite` left of a file when its program was killed. Call it only when nobody is writing that
/// file.
void RemoveUnfinished(const wxString& path);

/// The count in the unit that suits it: "512 bytes", "1.5 MB".
wxString FormatByteSize(std::uint64_t count);

/// A text's bytes, for `AtomicWrite`.
inline std::span<const std::uint8_t> AsBytes(std::string_view text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

/// A buffer's bytes as a text view.
inline std::string_view AsText(std::span<const std::uint8_t> data)
{
    return {reinterpret_cast<const char*>(data.data()), data.size()};
}

} // namespace FileUtil
