#pragma once

#include <cstddef>
#include <functional>

/// Does `count` pieces of work on all cores at once, and returns when all are done. `work` gets the number of a piece;
/// none may touch what another one changes.
void DoOnAllCores(std::size_t count, const std::function<void(std::size_t piece)>& work);
