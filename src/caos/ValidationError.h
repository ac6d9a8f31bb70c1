#pragma once

#include <algorithm>
#include <string>
#include <vector>

/// One problem found in a script. A problem with no place in the text has line 0; one with length 0 marks nothing.
struct ValidationError
{
    int line = 0;   ///< counted from 1
    int column = 0; ///< counted in bytes of the UTF-8 text, from 1
    int length = 0; ///< in bytes; may run over line ends
    std::string message;

    bool operator==(const ValidationError&) const = default;
};

/// Puts problems in the order of their lines; those of one line keep theirs.
inline void SortByLine(std::vector<ValidationError>& errors)
{
    std::stable_sort(errors.begin(), errors.end(),
                     [](const ValidationError& a, const ValidationError& b) { return a.line < b.line; });
}
