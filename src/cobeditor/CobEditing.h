#pragma once

#include "ui/DocumentKind.h"
#include "ui/WindowParts.h"

/// The files in which Creatures 1 and 2 get their objects.
extern const DocumentKind kCobDocuments;

/// Opening and making object files, and reading single objects that Creatures 2 has exported.
class CobEditing : public Capability
{
public:
    explicit CobEditing(IAppFrame& frame);
};
