#pragma once

#include "caos/CAOSSyntax.h"

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

/// The help for one word of the language. Where the word is both a command and a value, the second form is described
/// by the fields that begin with `alt`.
struct CAOSReferenceEntry
{
    std::string name;        ///< in lower case
    std::string syntax;      ///< the name in upper case and its parameters
    std::string description; ///< with help markup
    std::string typeText;    ///< "command", "rvalue" and so on
    std::string paramTypes;  ///< one letter for each parameter
    std::string category;
    std::string tickBehavior; ///< "same", "next" or empty
    std::string plainDescription;
    bool ceOnly = false;
    std::string altSyntax;
    std::string altDescription;
    std::string altTypeText;
    std::string altParamTypes;
};

/// The help for a game's language.
class CAOSReference
{
public:
    /// Whether a word, in lower case, is a command that can be linked to.
    using LinkTest = std::function<bool(const std::string&)>;

    /// Takes the help from a command table that carries it.
    void LoadFromSyntax(const CAOSSyntax& syntax);

    /// Takes the help from a "caos.reference", and what that lacks from the command table. Without a readable file it
    /// does the same as `LoadFromSyntax`.
    void Load(const std::filesystem::path& path, const CAOSSyntax& syntax);
    void LoadText(std::string_view text, const CAOSSyntax& syntax);

    /// The help for a word in any case, or null. A command of several words has one blank between them. Valid
    /// until the next load.
    const CAOSReferenceEntry* Find(std::string_view name) const;

    /// All entries, sorted by name.
    const std::vector<CAOSReferenceEntry>& Entries() const { return m_entries; }

    /// Help text without its markup.
    static std::string CleanHelpMarkup(std::string_view text);

    /// Help text as HTML. The commands that it names are links to the prefix and the name.
    static std::string FormatHelpAsHtml(std::string_view text, const LinkTest& isCommand,
                                        std::string_view linkPrefix = "cmd:");

    /// The same for a description, which may also be plain text: then its lines stay lines.
    static std::string DescriptionToHtml(std::string_view description, const LinkTest& isCommand,
                                         std::string_view linkPrefix = "cmd:");

private:
    using EntryMap = std::map<std::string, CAOSReferenceEntry, std::less<>>;

    void BuildSortedList(EntryMap&& entries);

    std::vector<CAOSReferenceEntry> m_entries;
};

/// What a syntax line says. The names point into it.
struct SyntaxParts
{
    std::string command; ///< its words, with one blank between them; empty when the line is
    std::vector<std::string_view> parameters;
};

/// Takes apart the syntax line of the word with this name, which says how many words belong to the command.
SyntaxParts SplitSyntax(std::string_view line, std::string_view name);

/// A syntax line as HTML, with the type of each parameter. The parameter with the index `highlight` gets the colour.
std::string FormatSyntaxHtml(std::string_view syntax, std::string_view name, std::string_view typeText,
                             std::string_view paramTypes, int highlight = -1, std::string_view highlightColor = {});

/// The word for a parameter's type letter.
const char* GetTypeAsText(char letter);

/// The word for what a word of the language is.
const char* TokenTypeToString(CAOSTokenType type);
