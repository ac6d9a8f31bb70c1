#pragma once

#include "ui/WindowParts.h"

class IAppFrame;

/// Writing scripts: their editors, and the panes that follow them.
class ScriptEditing : public Capability
{
public:
    explicit ScriptEditing(IAppFrame& frame);
};
