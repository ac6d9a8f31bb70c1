#pragma once

// What holds for all text fields of the program, in dialogs too. They take back what the user typed, with the keys that
// the user has for that. The arrow keys take no time in long lines.

/// \name Takes back the last change to the text field that has the keyboard, or makes it again.
/// False when no such field has the keyboard. The field's user hears of it as of anything that is typed.
/// @{
bool UndoInField();
bool RedoInField();
/// @}

/// Lets nobody take back what was changed before. Called when the fields stand for something else, though some of them
/// may still show the same.
void ForgetFieldChanges();
