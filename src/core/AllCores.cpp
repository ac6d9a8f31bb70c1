#include "core/AllCores.h"

#include "core/CrashHandler.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <thread>
#include <vector>

void DoOnAllCores(std::size_t count, const std::function<void(std::size_t piece)>& work)
{
    std::atomic<std::size_t> next = 0;
    const auto takePieces = [&] {
        for (std::size_t piece = next++; piece < count; piece = next++)
            work(piece);
    };
    std::vector<std::future<void>> helpers;
    // Where the system has no thread left, a helper finds its work done below.
    for (std::size_t cores = std::min<std::size_t>(count, std::thread::hardware_concurrency()); cores > 1; --cores)
        helpers.push_back(std::async([&] {
            const CrashHandler::ThreadStack stack;
            takePieces();
        }));
    takePieces();
    for (std::future<void>& helper : helpers)
        helper.get();
}
