#pragma once

#include "ui/DocumentKind.h"
#include "ui/WindowParts.h"

/// The files in which the newer games get their agents.
extern const DocumentKind kAgentDocuments;

/// Opening and making agent files.
class AgentEditing : public Capability
{
public:
    explicit AgentEditing(IAppFrame& frame);
};
