#include "core/TextUtil.h"
#include "patches/core/PatchLines.h"
#include "patches/core/WorldPatch.h"

#include <algorithm>
#include <array>

namespace WorldPatch {

namespace {

/// How far the word changes the depth of blocks.
int DepthChange(std::string_view word)
{
    constexpr std::array<std::string_view, 7> kOpeners = {"doif", "loop", "reps", "enum", "esee", "etar", "subr"};
    constexpr std::array<std::string_view, 6> kClosers = {"endi", "untl", "ever", "repe", "next", "retn"};
    if (std::ranges::find(kOpeners, word) != kOpeners.end())
        return 1;
    return std::ranges::find(kClosers, word) != kClosers.end() ? -1 : 0;
}

class CosReader
{
public:
    std::vector<std::string> Read(std::string_view text)
    {
        for (const Line& line : MeaningfulLines(text)) {
            if (m_inScript)
                AddScriptLine(line.text);
            else if (FirstWord(line.text) == "scrp")
                BeginScript(line.text);
            else
                AddInstallLine(line.text);
        }
        Flush();
        return std::move(m_units);
    }

private:
    void Flush()
    {
        if (!m_unit.empty())
            m_units.push_back(std::move(m_unit));
        m_unit.clear();
    }

    void BeginScript(std::string_view line)
    {
        Flush();
        std::string classifier;
        if (ParseClassifier(line, classifier))
            m_units.push_back("scrx " + classifier);
        AddScriptLine(line);
    }

    void AddScriptLine(std::string_view line)
    {
        AppendCaos(m_unit, line);
        m_inScript = !EndsScript(line);
        if (!m_inScript)
            Flush();
    }

    void AddInstallLine(std::string_view line)
    {
        for (std::size_t begin = 0; begin <= line.size();) {
            const std::size_t end = std::min(line.find(',', begin), line.size());
            AddCommand(Trim(line.substr(begin, end - begin)));
            begin = end + 1;
        }
    }

    void AddCommand(std::string_view command)
    {
        const std::string word = FirstWord(command);
        if (word.empty())
            return;
        if (word == "scrx" && m_depth == 0) {
            Flush();
            m_units.emplace_back(command);
            return;
        }
        m_depth += DepthChange(word);
        AppendCaos(m_unit, command);
    }

    std::vector<std::string> m_units;
    std::string m_unit;
    bool m_inScript = false;
    int m_depth = 0;
};

} // namespace

std::vector<std::string> ParseCos(std::string_view text)
{
    return CosReader().Read(text);
}

} // namespace WorldPatch
