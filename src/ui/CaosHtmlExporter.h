#pragma once

#include <string>

class wxStyledTextCtrl;

/// Turns coloured text into HTML that looks like the editor wherever it is pasted. All texts are UTF-8.
namespace CaosHtmlExporter {

/// A stretch of the control's text in its colours, without style sheet or script. Empty when the stretch is.
std::string BuildFragment(wxStyledTextCtrl* control, int start, int end);

/// A whole page around a fragment.
std::string BuildPage(const std::string& title, const std::string& fragment);

} // namespace CaosHtmlExporter
