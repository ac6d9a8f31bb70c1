#include "editor/WordHighlight.h"

#include "core/TextUtil.h"
#include "editor/TextPlaces.h"
#include "toolkit/StyledText.h"
#include "ui/CAOSLexer.h"

#include <wx/stc/stc.h>

#include <utility>

namespace {

constexpr int kMostInLine = 2000; ///< The control draws all marks of a line, also those far beyond the window.

} // namespace

void WordHighlight::ShowSelectedWord()
{
    const std::string word = StyledText::GetSelection(m_control);
    if (word.empty() || word.find_first_of(" \t\r\n") != std::string::npos)
        return;
    Clear();
    m_word = word;
    m_control.SetIndicatorCurrent(CAOSLexer::kWordHighlight);
    int line = -1;
    int inLine = 0;
    for (const auto& [start, end] : FindWholeWords(StyledText::GetBytes(m_control), word)) {
        const int before = std::exchange(line, m_control.LineFromPosition(start));
        inLine = line == before ? inLine + 1 : 1;
        if (inLine <= kMostInLine)
            m_control.IndicatorFillRange(start, end - start);
    }
}

void WordHighlight::OnSelectionChanged()
{
    if (m_word.empty())
        return;
    const std::string selected = StyledText::GetSelection(m_control);
    if (!EqualsNoCase(selected, m_word))
        Clear();
}

void WordHighlight::Clear()
{
    m_word.clear();
    m_control.SetIndicatorCurrent(CAOSLexer::kWordHighlight);
    m_control.IndicatorClearRange(0, m_control.GetLength());
}
