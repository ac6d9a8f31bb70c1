#include "patches/core/DiffEngine.h"

#include "core/TextUtil.h"
#include "patches/core/DiffScript.h"

#include <algorithm>

namespace {

/// Bytes of longer lines aren't compared: that would take too long.
constexpr std::size_t kLongestComparedLine = 4096;

/// What comparing the bytes of all changed rows may take. A row gets half of what is left: enough for two lines of the
/// greatest length with nothing in common, while the rows after it can still be compared.
constexpr std::size_t kByteEffort = 12'000'000;

/// Gathers the changed bytes of one side of a row into stretches.
class ChangedBytes
{
public:
    ChangedBytes(std::vector<InlineChange>& changes, std::size_t row) : m_changes(changes), m_row(static_cast<int>(row))
    {}

    void Change()
    {
        if (m_open)
            ++m_changes.back().length;
        else
            m_changes.push_back({m_row, m_position, 1});
        m_open = true;
        ++m_position;
    }

    void Keep()
    {
        m_open = false;
        ++m_position;
    }

    void Close() { m_open = false; }

private:
    std::vector<InlineChange>& m_changes;
    int m_row;
    int m_position = 0;
    bool m_open = false;
};

/// Puts the lines of both sides into rows, in the order of an edit script.
class RowBuilder
{
public:
    RowBuilder(std::string_view left, std::string_view right)
        : m_left{DiffEngine::SplitLines(left)}, m_right{DiffEngine::SplitLines(right)}
    {}

    DiffResult Build(const std::stop_token& stop)
    {
        for (DiffStep step : CompareLists(m_left.lines, m_right.lines, stop)) {
            if (step == DiffStep::Deleted) {
                ++m_left.changed;
            } else if (step == DiffStep::Added) {
                ++m_right.changed;
            } else {
                AddChanges();
                AddRow(DiffLineKind::Equal, DiffLineKind::Equal);
            }
        }
        AddChanges();
        return std::move(m_result);
    }

private:
    struct Side
    {
        std::vector<std::string_view> lines;
        std::size_t next = 0;    ///< the first line that has no row yet
        std::size_t changed = 0; ///< lines from there on that belong to the open block of changes
    };

    static DiffLine TakeLine(Side& side, DiffLineKind kind)
    {
        if (kind == DiffLineKind::Padding)
            return {kind, {}, 0};
        const std::string_view text = side.lines[side.next++];
        return {kind, std::string(text), static_cast<int>(side.next)};
    }

    void AddRow(DiffLineKind left, DiffLineKind right)
    {
        m_result.leftLines.push_back(TakeLine(m_left, left));
        m_result.rightLines.push_back(TakeLine(m_right, right));
    }

    /// Closes the block of changes: deleted and added lines stand side by side as modified while both last.
    void AddChanges()
    {
        const std::size_t paired = std::min(m_left.changed, m_right.changed);
        const std::size_t count = std::max(m_left.changed, m_right.changed);
        if (count == 0)
            return;
        const int first = static_cast<int>(m_result.leftLines.size());
        for (std::size_t i = 0; i < paired; ++i) {
            AddRow(DiffLineKind::Modified, DiffLineKind::Modified);
            CompareLastRow();
        }
        const bool deletes = m_left.changed > m_right.changed;
        for (std::size_t i = paired; i < count; ++i)
            AddRow(deletes ? DiffLineKind::Deleted : DiffLineKind::Padding,
                   deletes ? DiffLineKind::Padding : DiffLineKind::Added);
        const int last = static_cast<int>(m_result.leftLines.size()) - 1;
        m_result.hunks.push_back({first, last, first, last});
        m_left.changed = m_right.changed = 0;
    }

    void CompareLastRow()
    {
        const std::string& left = m_result.leftLines.back().text;
        const std::string& right = m_result.rightLines.back().text;
        if (left.size() > kLongestComparedLine || right.size() > kLongestComparedLine)
            return;
        std::size_t effort = m_byteEffort / 2;
        m_byteEffort -= effort;
        const auto steps = CompareBytes(left, right, effort);
        m_byteEffort += effort;
        if (!steps)
            return;
        const std::size_t row = m_result.leftLines.size() - 1;
        ChangedBytes deleted(m_result.leftInline, row);
        ChangedBytes added(m_result.rightInline, row);
        for (DiffStep step : *steps) {
            if (step == DiffStep::Deleted) {
                added.Close();
                deleted.Change();
            } else if (step == DiffStep::Added) {
                deleted.Close();
                added.Change();
            } else {
                deleted.Keep();
                added.Keep();
            }
        }
    }

    Side m_left;
    Side m_right;
    DiffResult m_result;
    std::size_t m_byteEffort = kByteEffort;
};

} // namespace

namespace DiffEngine {

std::vector<std::string_view> SplitLines(std::string_view text)
{
    std::vector<std::string_view> lines = ::SplitLines(text);
    if (lines.back().empty())
        lines.pop_back();
    for (std::string_view& line : lines) {
        if (line.ends_with('\r'))
            line.remove_suffix(1);
    }
    return lines;
}

DiffResult Compute(std::string_view left, std::string_view right, const std::stop_token& stop)
{
    return RowBuilder(left, right).Build(stop);
}

} // namespace DiffEngine
