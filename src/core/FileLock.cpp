#include "core/FileLock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>

namespace {

/// Runs one of the system's operations on a lock of the whole file. Programs that lock the file for their process, as
/// earlier versions do, respect it.
bool Operate(int file, int operation, struct flock& lock)
{
    lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    return fcntl(file, operation, &lock) == 0;
}

} // namespace

bool FileLock::Take(const std::filesystem::path& path)
{
    // Whoever held the lock before may be removing its file right now. Then the next one would find the lock free
    // again.
    constexpr int kMostAttempts = 10;
    for (int attempt = 0; attempt < kMostAttempts && !IsFileOf(path); ++attempt) {
        m_file = FileDescriptor(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
        // Whoever can read the file can keep others from the lock. Earlier versions let everybody read it.
        fchmod(m_file.Get(), 0600);
        struct flock lock;
        if (IsHeld() && !Operate(m_file.Get(), F_OFD_SETLK, lock) && (errno == EAGAIN || errno == EACCES)) {
            Release();
            return false;
        }
    }
    return true;
}

bool FileLock::IsFileOf(const std::filesystem::path& path) const
{
    struct stat open = {};
    struct stat there = {};
    return fstat(m_file.Get(), &open) == 0 && stat(path.c_str(), &there) == 0 && open.st_ino == there.st_ino &&
           open.st_dev == there.st_dev;
}

bool FileLock::IsTaken(const std::filesystem::path& path)
{
    const FileDescriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    struct flock lock;
    return file.IsOpen() && Operate(file.Get(), F_OFD_GETLK, lock) && lock.l_type != F_UNLCK;
}
