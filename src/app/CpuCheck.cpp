// Says in plain words that the processor is too old, instead of dying of an illegal instruction. Runs before everything
// else in the process, and is compiled for any x86-64 processor: it may use no code that other files share.

#include "core/ProjectInfo.h"

#include <cpuid.h>
#include <errno.h>
#include <string.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr const char* kDownload = ProjectInfo::kCompatibilityDownload;

/// A text of limited length, without any memory of the heap.
struct Message
{
    char text[1024];
    size_t length = 0;

    Message& operator+=(const char* more)
    {
        while (*more && length + 1 < sizeof text)
            text[length++] = *more++;
        text[length] = '\0';
        return *this;
    }
};

const char* FindVariable(char** environment, const char* name)
{
    const size_t length = strlen(name);
    for (char** entry = environment; entry && *entry; ++entry)
        if (strncmp(*entry, name, length) == 0 && (*entry)[length] == '=')
            return *entry + length + 1;
    return "";
}

/// Whether the system saves the wide registers when it switches between programs.
bool SystemSavesWideRegisters()
{
    unsigned low = 0;
    unsigned high = 0;
    asm volatile("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
    return (low & 0x6) == 0x6;
}

/// Whether processor and system know the instructions of x86-64-v3.
bool IsSuitable()
{
    constexpr unsigned kBasic = 0x3cd83201; // SSE3 to AVX, FMA, MOVBE, POPCNT, F16C, XSAVE
    constexpr unsigned kWide = 0x128;       // BMI1, AVX2, BMI2
    constexpr unsigned kExtended = 0x21;    // LAHF, LZCNT
    unsigned a = 0;
    unsigned b = 0;
    unsigned c = 0;
    unsigned d = 0;
    if (__get_cpuid_max(0, nullptr) < 7)
        return false;
    __cpuid(1, a, b, c, d);
    if ((c & kBasic) != kBasic)
        return false;
    __cpuid_count(7, 0, a, b, c, d);
    if ((b & kWide) != kWide)
        return false;
    if (__get_cpuid_max(0x80000000, nullptr) <= 0x80000000)
        return false;
    __cpuid(0x80000001, a, b, c, d);
    return (c & kExtended) == kExtended && SystemSavesWideRegisters();
}

void cpucheck_exec_path(const char* const* arguments, char** environment)
{
    const char* path = FindVariable(environment, "PATH");
    if (!*path)
        path = "/usr/local/bin:/usr/bin:/bin";
    while (*path) {
        const size_t length = strcspn(path, ":");
        char program[4096];
        if (length > 0 && length + 1 + strlen(arguments[0]) < sizeof program) {
            memcpy(program, path, length);
            program[length] = '/';
            strcpy(program + length + 1, arguments[0]);
            execve(program, const_cast<char**>(arguments), environment);
        }
        path += length + (path[length] == ':');
    }
}

/// Runs a dialog program and gives its exit status; 127 when it can't be run.
int Ask(const char* const* arguments, char** environment)
{
    const pid_t child = fork();
    if (child == 0) {
        cpucheck_exec_path(arguments, environment);
        _exit(127);
    }
    int status = 0;
    while (child > 0 && waitpid(child, &status, 0) < 0)
        if (errno != EINTR)
            return 127;
    return child > 0 && WIFEXITED(status) ? WEXITSTATUS(status) : 127;
}

[[noreturn]] void OpenDownloadPage(char** environment)
{
    const char* open[] = {"xdg-open", kDownload, nullptr};
    if (fork() == 0) {
        cpucheck_exec_path(open, environment);
        _exit(127);
    }
    _exit(1);
}

[[noreturn]] void Refuse(char** environment)
{
    Message reason;
    reason += "This version of Velk needs a processor with AVX2 (most PCs from 2013 onward).\n"
              "Please download the compatibility version from ";
    reason += kDownload;
    reason += ".";

    Message line;
    ((line += "Velk: ") += reason.text) += "\n";
    [[maybe_unused]] const ssize_t ignored = write(STDERR_FILENO, line.text, line.length);
    if (!*FindVariable(environment, "DISPLAY") && !*FindVariable(environment, "WAYLAND_DISPLAY"))
        _exit(1);

    Message question;
    (question += reason.text) += "\n\nOpen the download page?";
    Message option;
    (option += "--text=") += question.text;
    const char* zenity[] = {"zenity",
                            "--question",
                            "--width=460",
                            "--title=Velk",
                            option.text,
                            "--ok-label=Open Download Page",
                            "--cancel-label=Quit",
                            nullptr};
    const char* kdialog[] = {"kdialog",    "--title", "Velk",    "--yes-label", "Open Download Page",
                             "--no-label", "Quit",    "--yesno", question.text, nullptr};
    const char* xmessage[] = {"xmessage",    "-center", "-title", "Velk", "-buttons", "Open Download Page:0,Quit:1",
                              question.text, nullptr};
    const char* const* dialogs[] = {zenity, kdialog, xmessage};
    for (const char* const* dialog : dialogs) {
        const int answer = Ask(dialog, environment);
        if (answer == 0)
            OpenDownloadPage(environment);
        if (answer == 1)
            break;
    }
    _exit(1);
}

void cpucheck_preinit(int, char**, char** environment)
{
    const bool isForced = strcmp(FindVariable(environment, "CREATURES_CPUCHECK_FORCE_FAIL"), "1") == 0;
    if (isForced || !IsSuitable())
        Refuse(environment);
}

// The loader calls what stands here before any constructor runs.
[[gnu::section(".preinit_array"), gnu::used]] void (*const g_preinit)(int, char**, char**) = cpucheck_preinit;

} // namespace
