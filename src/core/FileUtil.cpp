#include "core/FileUtil.h"

#include "core/FileDescriptor.h"

#include <wx/convauto.h>
#include <wx/filename.h>

#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <new>
#include <random>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace FileUtil {

namespace {

constexpr char kReadError[] = "Failed to read file data";

bool ReadAll(int fd, std::span<std::uint8_t> buffer)
{
    while (!buffer.empty()) {
        const ssize_t count = read(fd, buffer.data(), buffer.size());
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return false;
        buffer = buffer.subspan(static_cast<std::size_t>(count));
    }
    return true;
}

bool WriteAll(int fd, std::span<const std::uint8_t> data)
{
    while (!data.empty()) {
        const ssize_t count = write(fd, data.data(), data.size());
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return false;
        data = data.subspan(static_cast<std::size_t>(count));
    }
    return true;
}

/// Follows symbolic links to the file that a save must replace.
bool ResolveLinks(std::filesystem::path& target, const wxString& path, wxString& error)
{
    for (int budget = 40; budget > 0; --budget) {
        struct stat status = {};
        if (lstat(target.c_str(), &status) != 0) {
            if (errno == ENOENT)
                return true;
            error = wxString::Format("Failed to inspect symbolic link: %s", path);
            return false;
        }
        if (!S_ISLNK(status.st_mode))
            return true;

        std::error_code failure;
        const std::filesystem::path link = std::filesystem::read_symlink(target, failure);
        if (failure) {
            error = wxString::Format("Failed to resolve symbolic link: %s", path);
            return false;
        }
        target = link.has_root_directory() ? link : target.parent_path() / link;
    }
    error = wxString::Format("Too many symbolic links while saving: %s", path);
    return false;
}

/// Creates a file that wasn't there before, beside the target.
int CreateBeside(const std::filesystem::path& target, mode_t mode, std::filesystem::path& created)
{
    constexpr std::string_view kLetters = "abcdefghijklmnopqrstuvwxyz0123456789";
    constexpr std::size_t kSuffixLength = 11;
    const std::string name = target.filename().string().substr(0, NAME_MAX - kSuffixLength);
    std::random_device random;
    for (int attempt = 0; attempt < 100; ++attempt) {
        std::string suffix = ".";
        for (int i = 0; i < 6; ++i)
            suffix += kLetters[random() % kLetters.size()];
        created = target.parent_path() / (name + suffix + ".tmp");
        const int fd = open(created.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, mode);
        if (fd >= 0 || errno != EEXIST)
            return fd;
    }
    return -1;
}

} // namespace

void PutU16(std::vector<std::uint8_t>& buffer, std::uint16_t value)
{
    buffer.push_back(static_cast<std::uint8_t>(value));
    buffer.push_back(static_cast<std::uint8_t>(value >> 8));
}

void PutU32(std::vector<std::uint8_t>& buffer, std::uint32_t value)
{
    PutU16(buffer, static_cast<std::uint16_t>(value));
    PutU16(buffer, static_cast<std::uint16_t>(value >> 16));
}

void PutBytes(std::vector<std::uint8_t>& buffer, std::span<const std::uint8_t> bytes)
{
    buffer.insert(buffer.end(), bytes.begin(), bytes.end());
}

void PutBytes(std::vector<std::uint8_t>& buffer, std::string_view bytes)
{
    buffer.insert(buffer.end(), bytes.begin(), bytes.end());
}

std::filesystem::path ToNativePath(const wxString& path)
{
    const wxCharBuffer name = path.mb_str(*wxConvFileName);
    return name ? std::filesystem::path(std::string(name.data(), name.length())) : std::filesystem::path();
}

wxString FromNativePath(const std::filesystem::path& path)
{
    return wxString(path.c_str(), *wxConvFileName);
}

wxString AbsolutePath(const wxString& path)
{
    wxFileName name(path);
    name.Normalize(wxPATH_NORM_DOTS | wxPATH_NORM_TILDE | wxPATH_NORM_ABSOLUTE);
    return name.GetFullPath();
}

wxString DecodeUtf8OrLatin1(const void* data, std::size_t length)
{
    const char* bytes = static_cast<const char*>(data);
    const wxString text(bytes, wxMBConvUTF8(), length);
    return text.empty() && length > 0 ? wxString(bytes, wxConvISO8859_1, length) : text;
}

bool IsPlainFileName(std::string_view name)
{
    constexpr std::string_view kForbidden("/\\\0", 3);
    return !name.empty() && name != "." && name != ".." && name.find_first_of(kForbidden) == std::string_view::npos;
}

bool ReadFile(const wxString& path, std::vector<std::uint8_t>& buffer, wxString& error, std::uint64_t maxSize)
{
    // Without O_NONBLOCK, opening a named pipe would wait for a writer.
    const FileDescriptor file(open(ToNativePath(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    struct stat status = {};
    if (file.IsOpen() && fstat(file.Get(), &status) != 0) {
        error = wxString::Format("Failed to determine file size: %s", path);
        return false;
    }
    if (!file.IsOpen() || !S_ISREG(status.st_mode)) {
        error = wxString::Format("Failed to open file: %s", path);
        return false;
    }
    const auto size = static_cast<std::uint64_t>(status.st_size);
    if (size > maxSize) {
        error = "The file is larger than " + FormatByteSize(maxSize);
        return false;
    }
    const bool isRead = ReadWithinMemory(error, [&] {
        buffer.assign(size, 0);
        return ReadAll(file.Get(), buffer);
    });
    if (!isRead)
        error = kReadError;
    return isRead;
}

bool ReadWithinMemory(wxString& error, const std::function<bool()>& read)
{
    try {
        return read();
    } catch (const std::bad_alloc&) {
        error = kReadError;
        return false;
    }
}

wxString OpenFailure(const wxString& path, const wxString& error)
{
    // Some reasons only say once more that this file can't be opened.
    return "Failed to open: " + path + (error.EndsWith(path) ? wxString() : ": " + error);
}

bool AtomicWrite(const wxString& path, std::span<const std::uint8_t> data, wxString& error)
{
    std::filesystem::path target = ToNativePath(path);
    if (!ResolveLinks(target, path, error))
        return false;

    struct stat old = {};
    const bool replaces = stat(target.c_str(), &old) == 0;
    if (replaces && !S_ISREG(old.st_mode)) {
        error = wxString::Format("Failed to rename temp file to: %s", FromNativePath(target));
        return false;
    }

    std::filesystem::path temporary;
    FileDescriptor file(CreateBeside(target, replaces ? 0600 : 0666, temporary));
    if (!file.IsOpen()) {
        error = wxString::Format("Failed to create temp file: %s", FromNativePath(temporary));
        return false;
    }
    if (replaces)
        fchmod(file.Get(), old.st_mode & 07777); // Fails only where the file system knows no permissions.
    const bool written = WriteAll(file.Get(), data) && fsync(file.Get()) == 0;
    if (!file.Close() || !written) {
        error = wxString::Format("Failed to write data to temp file: %s", FromNativePath(temporary));
        unlink(temporary.c_str());
        return false;
    }
    if (rename(temporary.c_str(), target.c_str()) != 0) {
        error = wxString::Format("Failed to rename temp file to: %s", FromNativePath(target));
        unlink(temporary.c_str());
        return false;
    }
    return true;
}

wxString FormatByteSize(std::uint64_t count)
{
    if (count < 1024)
        return wxString::Format("%llu %s", static_cast<unsigned long long>(count), count == 1 ? "byte" : "bytes");

    constexpr const char* kUnits[] = {"KB", "MB", "GB", "TB"};
    double value = static_cast<double>(count) / 1024;
    std::size_t unit = 0;
    while (value >= 1024 && unit < 3) {
        value /= 1024;
        ++unit;
    }
    wxString number = wxString::Format("%.1f", value);
    if (number.EndsWith(".0"))
        number.RemoveLast(2);
    return number + " " + kUnits[unit];
}

} // namespace FileUtil
