#include "core/CrashHandler.h"

#include "core/FileUtil.h"
#include "core/ProjectInfo.h"
#include "core/UserDirs.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <string>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr std::size_t kStackSize = 128 * 1024;

// All that the signal handler needs, prepared before anything goes wrong: it may not allocate memory.
char g_appName[64];
char g_version[32];
char g_reportPath[512];
char g_fallbackPath[512];
std::uintptr_t g_loadAddress = 0;
char g_stack[kStackSize];

struct FatalSignal
{
    int number;
    const char* description;
};
constexpr FatalSignal kSignals[] = {{SIGSEGV, "SIGSEGV (Segmentation fault)"},
                                    {SIGABRT, "SIGABRT (Abort)"},
                                    {SIGBUS, "SIGBUS (Bus error)"},
                                    {SIGFPE, "SIGFPE (Floating point exception)"},
                                    {SIGILL, "SIGILL (Illegal instruction)"}};

const char* Describe(int signal)
{
    for (const FatalSignal& known : kSignals)
        if (known.number == signal)
            return known.description;
    return "Unknown signal";
}

void SafeWrite(int fd, const char* text)
{
    [[maybe_unused]] const ssize_t ignored = write(fd, text, strlen(text));
}

void WriteNumber(int fd, std::uintptr_t value, unsigned base)
{
    char digits[24];
    char* start = digits + sizeof digits - 1;
    *start = '\0';
    do {
        *--start = "0123456789abcdef"[value % base];
        value /= base;
    } while (value != 0);
    SafeWrite(fd, start);
}

void WriteAddress(int fd, std::uintptr_t address)
{
    SafeWrite(fd, "0x");
    WriteNumber(fd, address, 16);
}

void WriteReport(int fd, int signal, const siginfo_t* info)
{
    SafeWrite(fd, "=== ");
    SafeWrite(fd, g_appName);
    SafeWrite(fd, " Crash Report ===\nVersion: ");
    SafeWrite(fd, g_version);
    SafeWrite(fd, "\n\nSignal: ");
    WriteNumber(fd, static_cast<std::uintptr_t>(signal), 10);
    SafeWrite(fd, " - ");
    SafeWrite(fd, Describe(signal));
    SafeWrite(fd, "\n");
    if (info) {
        SafeWrite(fd, "Fault Address: ");
        WriteAddress(fd, reinterpret_cast<std::uintptr_t>(info->si_addr));
        SafeWrite(fd, "\n");
    }

    SafeWrite(fd, "\n=== Call Stack ===\nImage load address: ");
    WriteAddress(fd, g_loadAddress);
    SafeWrite(fd, "\nReturn addresses (most recent first):\n");
    void* addresses[128];
    const int count = backtrace(addresses, 128);
    for (int i = 0; i < count; ++i) {
        SafeWrite(fd, "  ");
        WriteAddress(fd, reinterpret_cast<std::uintptr_t>(addresses[i]));
        SafeWrite(fd, "\n");
    }

    SafeWrite(fd, "\n=== End of Report ===\nPlease report this to: ");
    SafeWrite(fd, ProjectInfo::kSupport);
    SafeWrite(fd, "\nInclude this file and describe what you were doing when the crash occurred.\n"
                  "Tip: symbolicate with  addr2line -e <Velk binary> <return address minus load address>\n");
}

/// Joins texts into a buffer, as much as fits.
template<std::size_t size>
void Join(char (&buffer)[size], std::initializer_list<const char*> parts)
{
    std::size_t length = 0;
    for (const char* part : parts)
        while (*part != '\0' && length + 1 < size)
            buffer[length++] = *part++;
    buffer[length] = '\0';
}

void TellUser(const char* reportPath)
{
    char title[128];
    char message[2048];
    Join(title, {g_appName, " Crash"});
    Join(message, {"Crash report saved to:\n\n", reportPath, "\n\nPlease email the report to ", ProjectInfo::kSupport,
                   " and describe what you were doing when Velk crashed."});

    // The message is no markup: a path may hold "&".
    const char* dialog[] = {"zenity", "--error", "--no-markup", "--title", title, "--text", message, nullptr};
    const char* plain[] = {"xmessage", "-center", message, nullptr};
    pid_t pid = 0;
    if (posix_spawnp(&pid, dialog[0], nullptr, nullptr, const_cast<char**>(dialog), environ) != 0)
        posix_spawnp(&pid, plain[0], nullptr, nullptr, const_cast<char**>(plain), environ);
}

void UnixCrashHandler(int signal, siginfo_t* info, void*)
{
    const char* path = g_reportPath;
    int fd = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, 0644);
    if (fd < 0) {
        path = g_fallbackPath;
        fd = open(path, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0644);
    }
    if (fd >= 0) {
        WriteReport(fd, signal, info);
        close(fd);
        TellUser(path);
    }
    ::signal(signal, SIG_DFL);
    raise(signal);
}

fs::path HomeOrTemporary()
{
    const char* home = std::getenv("HOME");
    return home && *home ? home : "/tmp";
}

/// The folder for reports. A report that an earlier version left in the home folder moves there.
fs::path PrepareReportFolder(const std::string& fileName)
{
    const fs::path home = HomeOrTemporary();
    const fs::path base = Xdg::BaseDirectory("XDG_STATE_HOME", ".local/state");
    if (base.empty())
        return home;
    std::error_code failure;
    fs::create_directories(base / "Velk", failure);
    if (!fs::is_directory(base / "Velk", failure))
        return home;
    if (fs::is_regular_file(home / fileName, failure))
        Xdg::MovePath(home / fileName, base / "Velk" / fileName);
    return base / "Velk";
}

void UseStack(char* memory)
{
    stack_t stack = {};
    stack.ss_sp = memory;
    stack.ss_size = kStackSize;
    stack.ss_flags = memory ? 0 : SS_DISABLE;
    sigaltstack(&stack, nullptr);
}

} // namespace

namespace CrashHandler {

void Initialize(std::string_view appName, std::string_view version)
{
    snprintf(g_appName, sizeof g_appName, "%.*s", static_cast<int>(appName.size()), appName.data());
    snprintf(g_version, sizeof g_version, "%.*s", static_cast<int>(version.size()), version.data());
    const fs::path folder = PrepareReportFolder(std::string(g_appName) + "_crash.txt");
    snprintf(g_reportPath, sizeof g_reportPath, "%s/%s_crash.txt", folder.c_str(), g_appName);
    snprintf(g_fallbackPath, sizeof g_fallbackPath, "/tmp/%s_crash_%d.txt", g_appName, getpid());

    void* address = nullptr;
    backtrace(&address, 1); // Loads what it needs; the handler couldn't.
    Dl_info image = {};
    if (dladdr(reinterpret_cast<void*>(&UnixCrashHandler), &image) != 0)
        g_loadAddress = reinterpret_cast<std::uintptr_t>(image.dli_fbase);

    UseStack(g_stack);
    struct sigaction action = {};
    action.sa_sigaction = UnixCrashHandler;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | static_cast<int>(SA_RESETHAND);
    sigemptyset(&action.sa_mask);
    for (const FatalSignal& known : kSignals)
        sigaction(known.number, &action, nullptr);
}

ThreadStack::ThreadStack() : m_memory(std::make_unique<char[]>(kStackSize))
{
    UseStack(m_memory.get());
}

ThreadStack::~ThreadStack()
{
    UseStack(nullptr);
}

} // namespace CrashHandler
