#pragma once

#include <string>

class wxTextCtrl;
class wxWindow;

/// Takes what the user changed in a field into the bytes that the field stands for. When the games can't store it, the
/// field gets its former text back, the user is told why, and the result is false.
bool TakeGameTextField(wxTextCtrl& field, std::string& bytes, wxWindow* parent);
