#include "patches/core/PatchGenerator.h"
#include "patches/core/PatchLines.h"

#include <algorithm>
#include <array>

namespace PatchGenerator {

namespace {

template<std::size_t Count>
bool Holds(const std::array<std::string_view, Count>& words, std::string_view word)
{
    return std::ranges::find(words, word) != words.end();
}

/// One command a line, the blocks indented.
std::string LayOut(std::string_view caos)
{
    constexpr std::array<std::string_view, 9> kOpeners = {"doif", "reps", "loop", "enum", "esee",
                                                          "etch", "ermn", "escn", "subr"};
    constexpr std::array<std::string_view, 7> kClosers = {"endi", "repe", "untl", "ever", "next", "nscn", "retn"};

    std::string text;
    std::size_t depth = 0;
    for (const std::string& command : SplitCommands(caos)) {
        const std::string word = WorldPatch::FirstWord(command);
        if (Holds(kClosers, word) && depth > 0)
            --depth;
        const std::size_t outdent = word == "else" && depth > 0 ? 1 : 0;
        text.append(depth - outdent, '\t').append(command).append("\n");
        if (Holds(kOpeners, word))
            ++depth;
    }
    return text;
}

std::string FormatAdd(const WorldPatch::ScriptOp& op)
{
    const std::string header = "add " + op.classifier + "\n";
    std::string text = header + LayOut(op.caos);
    const WorldPatch::PatchFile read = WorldPatch::ParsePatch(text);
    const bool survives = read.errors.empty() && read.ops.size() == 1 && read.ops[0].caos == op.caos;
    return survives ? text : header + op.caos + "\n";
}

} // namespace

std::string FormatOp(const WorldPatch::ScriptOp& op)
{
    const bool edits = op.kind == WorldPatch::ScriptOpKind::Edit;
    if (op.kind == WorldPatch::ScriptOpKind::Add)
        return FormatAdd(op);
    if (!edits && op.kind != WorldPatch::ScriptOpKind::Remove)
        return {};
    std::string text = (edits ? "edit " : "remove ") + op.classifier + "\n";
    for (const WorldPatch::Hunk& hunk : op.hunks) {
        text += "- " + hunk.original + "\n";
        if (edits)
            text += hunk.replacement.empty() ? "+\n" : "+ " + hunk.replacement + "\n";
    }
    return text;
}

std::vector<std::string> SplitCommands(std::string_view caos)
{
    std::vector<std::string> commands(1);
    bool inString = false;
    for (char c : caos) {
        if (c == '[' || c == ']')
            inString = c == '[';
        if (c == ',' && !inString)
            commands.emplace_back();
        else
            commands.back() += c;
    }
    return commands;
}

} // namespace PatchGenerator
