#pragma once

#include "ui/IAppFrame.h"

#include <wx/weakref.h>

class DecodeTablesFrame;
class ReferenceFrame;

/// Looking up what commands do and what their values mean.
class References : public Capability
{
public:
    explicit References(IAppFrame& frame);

private:
    wxWeakRef<ReferenceFrame> m_commands;
    wxWeakRef<DecodeTablesFrame> m_values;
};
