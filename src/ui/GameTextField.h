#pragma once

#include <string>

class wxTextEntry;
class wxWindow;

/// Shows bytes of the games in a field. This doesn't count as a change by the user. A field that shows them already is
/// left alone. What is too long for a field can only be read there, as far as it goes.
void ShowGameText(wxTextEntry& field, const std::string& bytes);

/// Takes what the user changed in a field into the bytes that the field stands for. When the games can't store it, the
/// field gets its former text back, the user is told why, and the result is false.
bool TakeGameTextField(wxTextEntry& field, std::string& bytes, wxWindow* parent);
