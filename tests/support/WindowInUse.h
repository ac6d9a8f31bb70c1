#pragma once

#include "support/Desktop.h"
#include "support/KeyCounter.h"
#include "support/ShownWindow.h"

#include <wx/frame.h>
#include <wx/textctrl.h>

/// Shows a window with a text, in which the user has just given a command by key. Null when that isn't possible.
inline wxFrame* ShowWindowInUse()
{
    auto* frame = new wxFrame(nullptr, wxID_ANY, "Script");
    auto* text = new wxTextCtrl(frame, wxID_ANY);
    ShowWindow(*frame);
    text->SetFocus();
    if (!WaitUntil([&] { return text->HasFocus() && frame->IsActive(); }))
        return nullptr;
    const KeyCounter commands(WXK_F2);
    Desktop::Press({"F2"});
    return WaitUntil([&] { return commands.count > 0; }) ? frame : nullptr;
}
