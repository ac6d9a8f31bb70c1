#pragma once

#include "core/AutoRecovery.h"
#include "support/TemporaryFolder.h"

#include <cstdlib>
#include <map>
#include <optional>
#include <string>

/// A home folder of its own for the program's files, while it lives. Nothing of the user's is seen or touched.
class PrivateHome : public TemporaryFolder
{
public:
    PrivateHome()
    {
        Set("HOME", Path().c_str());
        for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_RUNTIME_DIR"})
            Set(variable, nullptr);
    }
    ~PrivateHome()
    {
        AutoRecovery::Finish(); // Copies are still being written into it.
        for (const auto& [variable, value] : m_before)
            Put(variable.c_str(), value ? value->c_str() : nullptr);
    }

    /// Changes an environment variable until the home goes; null removes it.
    void Set(const char* variable, const char* value)
    {
        const char* before = std::getenv(variable);
        m_before.try_emplace(variable, before ? std::optional<std::string>(before) : std::nullopt);
        Put(variable, value);
    }

private:
    static void Put(const char* variable, const char* value)
    {
        if (value)
            setenv(variable, value, 1);
        else
            unsetenv(variable);
    }

    std::map<std::string, std::optional<std::string>> m_before;
};
