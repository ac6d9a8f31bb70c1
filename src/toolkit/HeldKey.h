#pragma once

/// Whether the program now answers a key that is held down and repeats itself: the user has pressed it just once.
bool IsKeyHeld();

/// Lets `IsKeyHeld` see the keys. To be called when GTK is there.
void WatchHeldKeys();
