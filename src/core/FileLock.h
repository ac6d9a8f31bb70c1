#pragma once

#include "core/FileDescriptor.h"

#include <filesystem>

/// A lock that one process at a time can hold. It is a file, and the system gives the lock back when the process ends,
/// however it ends. Programs on other computers that share the folder see it too.
class FileLock
{
public:
    /// Takes the lock, unless it has it already. False when another process holds it. Where the system can't tell,
    /// nobody does.
    bool Take(const std::filesystem::path& path);

    bool IsHeld() const { return m_file.IsOpen(); }
    void Release() { m_file.Close(); }

    /// Whether anybody holds the lock.
    static bool IsTaken(const std::filesystem::path& path);

private:
    bool IsFileOf(const std::filesystem::path& path) const;

    FileDescriptor m_file;
};
