#pragma once

#include "core/Colour.h"

#include <wx/gdicmn.h>

#include <string>
#include <vector>

/// This test's screen, keyboard and mouse, as a user has them in front of any program.
namespace Desktop {

/// Presses keys, such as "ctrl+a" or "F11", one after the other.
void Press(const std::vector<std::string>& keys);
void Type(const std::string& text);
/// Clicks into the window in front; negative places count from its right and bottom edge.
void Click(int x, int y);

/// Gives the keyboard other layouts, such as "de" or "ru,us", until it goes: the tests of a program share the screen.
class KeyboardLayout
{
public:
    explicit KeyboardLayout(const std::string& layouts);
    ~KeyboardLayout();
    KeyboardLayout(const KeyboardLayout&) = delete;
    KeyboardLayout& operator=(const KeyboardLayout&) = delete;
};

/// Lets held keys repeat themselves, as they do for users, until it goes.
class RepeatingKeys
{
public:
    RepeatingKeys();
    ~RepeatingKeys();
    RepeatingKeys(const RepeatingKeys&) = delete;
    RepeatingKeys& operator=(const RepeatingKeys&) = delete;
};

/// Hears from now on what asks the desktop to bring a window to the front.
class FrontRequests
{
public:
    FrontRequests();
    ~FrontRequests();
    FrontRequests(const FrontRequests&) = delete;
    FrontRequests& operator=(const FrontRequests&) = delete;

    /// As of when each was made; 0 stands for now.
    std::vector<long> GetTimes() const;

private:
    struct _XDisplay* m_display;
};

/// Ends the connection between the program in front and the screen, as when the screen goes.
void CutOff();

/// The title of the window in front; empty when there is none.
std::string FrontTitle();

/// Whether the window manager knows any window of a program. It learns a moment later that a window is gone, and may
/// take the next one with the same number for it until then.
bool HasWindows();

/// What the program in front puts on the clipboard when everything is copied from where the keyboard goes. Nothing is
/// selected afterwards, and the caret is at the end. Empty when nothing comes.
std::string CopyAll();

/// How many pixels of the screen, or of a part of it, have the colour.
int CountPixels(const Colour& colour, const wxRect& part = wxGetClientDisplayRect());

} // namespace Desktop
