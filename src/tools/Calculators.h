#pragma once

#include "ui/IAppFrame.h"

#include <wx/weakref.h>

class AnimStringDialog;
class BitfieldCalculatorDialog;

/// Small dialogs that work out what is hard to do in one's head.
class Calculators : public Capability
{
public:
    explicit Calculators(IAppFrame& frame);

private:
    wxWeakRef<BitfieldCalculatorDialog> m_bits;
    wxWeakRef<AnimStringDialog> m_animation;
};
