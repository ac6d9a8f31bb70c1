#include "Measure.h"
#include "patches/core/DiffEngine.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <random>

namespace {

constexpr int kLineCount = 20'000;

/// A script's lines, of which one in so many has changed.
std::string Text(int changedEvery, unsigned seed)
{
    std::mt19937 common(1);
    std::mt19937 changed(seed);
    std::string text;
    for (int i = 0; i < kLineCount; ++i) {
        const unsigned line = common();
        const bool change = changed() % changedEvery == 0;
        text +=
            "setv va" + std::to_string(line % 100) + " " + std::to_string((change ? changed() : line) % 5000) + "\n";
    }
    return text;
}

} // namespace

/// Measures the comparison of two long texts against the "diff" command on the same texts. What that needs for two
/// empty files, which is to start a shell and itself, doesn't count.
int main()
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path();
    const std::string leftFile = (folder / "velk-benchmark-left").string();
    const std::string rightFile = (folder / "velk-benchmark-right").string();
    const std::string command = "diff " + leftFile + " " + rightFile + " > /dev/null";
    const auto timeOfDiff = [&](const std::string& left, const std::string& right) {
        std::ofstream(leftFile) << left;
        std::ofstream(rightFile) << right;
        return ShortestTime([&] { return std::system(command.c_str()); }, 20);
    };
    const double start = timeOfDiff("", "");
    for (int changedEvery : {1000, 20, 2, 1}) {
        const std::string left = Text(changedEvery, 2);
        const std::string right = Text(changedEvery, 3);
        const double own = ShortestTime([&] { DiffEngine::Compute(left, right); }, 20);
        const double diff = timeOfDiff(left, right) - start;
        std::printf("1 in %d lines changed: %.1f ms, diff %.1f ms, ratio %.2f\n", changedEvery, own * 1e3, diff * 1e3,
                    own / diff);
    }
    std::filesystem::remove(leftFile);
    std::filesystem::remove(rightFile);
}
