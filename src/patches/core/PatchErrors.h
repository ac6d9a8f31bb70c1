#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace WorldPatch {

/// Collects what is wrong with a patch. A small file can have a great many errors, and nobody reads them all.
class PatchErrors
{
public:
    bool Full() const { return m_errors.size() >= 1000; }

    void Add(std::string error)
    {
        if (!Full())
            m_errors.push_back(std::move(error));
    }

    /// Names the line by its first bytes.
    void Add(std::string_view line, std::string_view message)
    {
        Add("line \"" + std::string(line.substr(0, 40)) + "\": " + std::string(message));
    }

    std::vector<std::string> Take() { return std::move(m_errors); }

private:
    std::vector<std::string> m_errors;
};

} // namespace WorldPatch
