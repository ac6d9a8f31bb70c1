#pragma once

#include "caos/ScriptSpans.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

class CAOSSyntax;

/// What a script's own comments say about its variables.
class VariableTips
{
public:
    VariableTips(std::string_view script, const CAOSSyntax& syntax);

    /// The description of a numbered variable as the script on that line (from 0) uses it; empty when there is none.
    std::string Find(std::string_view variable, int line) const;

private:
    std::map<std::string, std::string> m_descriptions; ///< by the variable, for one script only with its key before it
    std::vector<ScriptSpan> m_scripts;
};
