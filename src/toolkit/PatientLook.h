#pragma once

#include "core/CrashHandler.h"

#include <chrono>
#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <optional>
#include <system_error>
#include <thread>

/// Looks at files for somebody who can't go on without the answer, but not for long: a network that is gone may never
/// give one.
template<typename Answer>
class PatientLook
{
public:
    /// What `look` says of the file; nothing where nobody can tell within a second.
    std::optional<Answer> Ask(const std::filesystem::path& file,
                              std::function<Answer(const std::filesystem::path&)> look)
    {
        using namespace std::chrono_literals;
        std::future<Answer>& answer = m_answers[file.parent_path()];
        if (answer.valid() && answer.wait_for(0s) != std::future_status::ready)
            return std::nullopt; // Nobody waits for each file of a folder that doesn't answer.
        std::packaged_task<Answer()> task([file, look = std::move(look)] {
            const CrashHandler::ThreadStack stack;
            return look(file);
        });
        answer = task.get_future();
        try {
            std::thread(std::move(task)).detach();
        } catch (const std::system_error&) {
            return std::nullopt; // The system has no thread left just now.
        }
        return answer.wait_for(1s) == std::future_status::ready ? std::optional(answer.get()) : std::nullopt;
    }

private:
    std::map<std::filesystem::path, std::future<Answer>> m_answers; ///< the last one from each folder
};
