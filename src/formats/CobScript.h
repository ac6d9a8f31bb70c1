#pragma once

#include <string>
#include <string_view>

/// How object files hold scripts: in one line, or in several when there are comments, which end with their line. Texts
/// are game text.

/// Turns a script that was laid out for reading into that form.
std::string FlattenCobScript(std::string_view script);

/// Whether an editor's text still is the stored script as it was laid out for reading: the same words and comments,
/// with line breaks for whatever stood between them.
bool IsLayoutOf(std::string_view text, std::string_view stored);
