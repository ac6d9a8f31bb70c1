#include "patches/core/ScriptReplacement.h"

namespace WorldPatch {

namespace {

bool RemoveScript(const std::string& classifier, const ScriptRunner& runner)
{
    std::string reply;
    return runner("scrx " + classifier, reply);
}

} // namespace

bool ReadScript(const std::string& classifier, const ScriptRunner& runner, std::string& text)
{
    text.clear();
    return runner(std::string(kReadScriptRequest) + classifier, text);
}

bool InstallScript(const std::string& classifier, const std::string& text, const ScriptRunner& runner)
{
    std::string reply;
    return runner("scrp " + classifier + "," + text, reply);
}

Replacement ReplaceScript(const std::string& classifier, const std::string& old,
                          const std::function<Installed()>& install, const ScriptRunner& runner)
{
    const bool isRemoved = RemoveScript(classifier, runner);
    const Installed installed = isRemoved ? install() : Installed::No;
    if (installed == Installed::Yes)
        return Replacement::Done;

    std::string present;
    if (ReadScript(classifier, runner, present)) {
        if (present == old)
            return isRemoved ? Replacement::OldRestored : Replacement::NotBegun;
        if (!present.empty() && installed == Installed::Unknown)
            return Replacement::Done;
    }
    if (!present.empty())
        RemoveScript(classifier, runner);
    if (!old.empty())
        InstallScript(classifier, old, runner);
    if (!ReadScript(classifier, runner, present) || present != old)
        return Replacement::OldLost;
    return isRemoved ? Replacement::OldRestored : Replacement::NotBegun;
}

} // namespace WorldPatch
