#pragma once

#include "ui/CommandTable.h"
#include "ui/Services.h"

#include <vector>

struct DocumentKind;
struct PaneKind;

/// What the capabilities of the program add to a main window.
struct WindowParts
{
    CommandTable commands;
    Services services;
    std::vector<const PaneKind*> panes; ///< in the order in which they are docked
    std::vector<const DocumentKind*> documentKinds;
};

/// One capability of the program in a main window.
///
/// Its constructor adds to the window's parts. There is no window yet then, so the frame is of no other use until
/// later. The capability owns the tool windows and whatever else it needs beside its panes and documents.
class Capability
{
public:
    Capability() = default;
    virtual ~Capability() = default;
    Capability(const Capability&) = delete;
    Capability& operator=(const Capability&) = delete;
};
