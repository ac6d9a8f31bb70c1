#include "LargeScript.h"
#include "Measure.h"
#include "scriptorium/ScriptMatching.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace {

constexpr std::size_t kScriptSize = 3000;

/// The file's text as a game would have it: in scripts of a usual size.
std::vector<CachedScript> ReadScripts(const std::string& file)
{
    std::ifstream stream(file, std::ios::binary);
    std::string text(std::filesystem::file_size(file), '\0');
    stream.read(text.data(), static_cast<std::streamsize>(text.size()));
    std::vector<CachedScript> scripts;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find('\n', start + kScriptSize), text.size() - 1) + 1;
        scripts.push_back({{}, text.substr(start, end - start)});
        start = end;
    }
    return scripts;
}

/// Reads the scripts, searches them and writes down what was found.
void Search(const std::string& from, const std::string& to, const char* word)
{
    const ScriptMatcher matcher = MatchText(word, false);
    std::vector<ScriptSearchResult> results;
    for (const CachedScript& script : ReadScripts(from))
        matcher(script, results);
    std::ofstream file(to, std::ios::binary);
    for (const ScriptSearchResult& result : results)
        file << result.line << ':' << result.context << '\n';
}

} // namespace

/// Measures the search for a word in 10 MB of scripts against "grep -i" on the same file. Both read it and write their
/// results into another. What grep needs for an empty file, which is to start a shell and itself, doesn't count.
int main()
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path();
    const std::string scripts = (folder / "velk-benchmark-scripts").string();
    const std::string found = (folder / "velk-benchmark-found").string();
    for (const char* word : {"va00", "inventory", "nowhere to be found"}) {
        const std::string command = "grep -i -n '" + std::string(word) + "' " + scripts + " > " + found;
        const auto timeOfGrep = [&] { return ShortestTime([&] { return std::system(command.c_str()); }, 20); };
        std::ofstream(scripts, std::ios::binary).flush();
        const double start = timeOfGrep();
        std::ofstream(scripts, std::ios::binary) << LargeScript(10'000'000);
        const double grep = timeOfGrep() - start;
        const double own = ShortestTime([&] { Search(scripts, found, word); }, 20);
        std::printf("\"%s\": %.1f ms, grep %.1f ms, ratio %.2f\n", word, own * 1e3, grep * 1e3, own / grep);
    }
    std::filesystem::remove(scripts);
    std::filesystem::remove(found);
}
