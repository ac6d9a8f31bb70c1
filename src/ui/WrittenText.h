#pragma once

class wxStyledTextCtrl;

/// The text that the user is writing, be it a script or a command; null while the keyboard is elsewhere.
wxStyledTextCtrl* FindWrittenText();
