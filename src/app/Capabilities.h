#pragma once

#include <memory>
#include <vector>

class Capability;
class IAppFrame;

/// Adds all capabilities of the program to a new main window, which has to keep them.
std::vector<std::unique_ptr<Capability>> AddCapabilities(IAppFrame& frame);
