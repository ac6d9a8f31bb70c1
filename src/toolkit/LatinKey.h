#pragma once

class wxKeyEvent;

/// Gives a key that is pressed with Ctrl or Alt the letter or sign that it has in the layout in use. Where that has no
/// Latin letters, such as a Russian one, the first layout that has them counts. False when the event had it already:
/// wxWidgets looks for every key in the first layout.
bool ReadLatinKey(wxKeyEvent& key);
