#include "toolkit/IsGone.h"

#include "core/CrashHandler.h"
#include "core/FileUtil.h"

#include <chrono>
#include <filesystem>
#include <future>
#include <map>
#include <system_error>
#include <thread>

bool IsGone(const wxString& path)
{
    using namespace std::chrono_literals;
    if (path.empty())
        return false;
    const std::filesystem::path file = FileUtil::ToNativePath(path);
    static std::map<std::filesystem::path, std::future<bool>> looks; // the last one into each folder
    std::future<bool>& isGone = looks[file.parent_path()];
    if (isGone.valid() && isGone.wait_for(0s) != std::future_status::ready)
        return false; // Nobody waits for each file of a folder that doesn't answer.
    std::packaged_task<bool()> look([file] {
        const CrashHandler::ThreadStack stack;
        std::error_code error;
        return !std::filesystem::exists(file, error);
    });
    isGone = look.get_future();
    try {
        std::thread(std::move(look)).detach(); // A network that is gone may never answer.
    } catch (const std::system_error&) {
        return false; // The system has no thread left just now.
    }
    return isGone.wait_for(1s) == std::future_status::ready && isGone.get();
}
