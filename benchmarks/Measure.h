#pragma once

#include <algorithm>
#include <chrono>

/// The shortest time, in seconds, that a piece of work takes in several runs.
template<typename Work>
double ShortestTime(const Work& work, int runs = 7)
{
    double shortest = 1e9;
    for (int run = 0; run < runs; ++run) {
        const auto start = std::chrono::steady_clock::now();
        work();
        shortest = std::min(shortest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return shortest;
}
