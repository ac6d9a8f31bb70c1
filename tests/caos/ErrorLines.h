#pragma once

#include "caos/ValidationError.h"

#include <string>
#include <vector>

/// Problems as "line:column+length message", for comparing.
inline std::vector<std::string> ErrorLines(const std::vector<ValidationError>& errors)
{
    std::vector<std::string> lines;
    for (const ValidationError& error : errors)
        lines.push_back(std::to_string(error.line) + ":" + std::to_string(error.column) + "+" +
                        std::to_string(error.length) + " " + error.message);
    return lines;
}

/// A script and what is wrong with it.
struct CheckCase
{
    std::string text;
    std::vector<std::string> errors;
};
