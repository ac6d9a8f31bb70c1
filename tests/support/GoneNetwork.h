#pragma once

#include <atomic>
#include <fcntl.h>
#include <string_view>
#include <sys/stat.h>

/// The folder "/gone", which is on a network that doesn't answer while `hangs` is set.
struct GoneNetwork
{
    static inline std::atomic<int> looks = 0; ///< how often somebody asked for a file there
    static inline std::atomic<bool> hangs = false;

    static void Look(std::string_view path)
    {
        if (!path.starts_with("/gone/"))
            return;
        ++looks;
        hangs.wait(true);
    }
};

/// Takes the place of the system's `stat` in this program.
extern "C" int StatOfGoneNetwork(const char* path, struct stat* status) asm("stat");
[[gnu::used]] inline int StatOfGoneNetwork(const char* path, struct stat* status)
{
    GoneNetwork::Look(path);
    return fstatat(AT_FDCWD, path, status, 0);
}
