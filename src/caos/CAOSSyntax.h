#pragma once

#include <wx/string.h>

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

/// What a word of the language is. The numbers stand in the engines' own tables.
enum class CAOSTokenType : int
{
    Unknown,
    Command,
    Flow,
    RValue,
    LValue,
    Variable,
    ObjRef,
    Prefix, ///< the first word of a two-word command, which stands under both words joined by a blank
    Operator,
};

/// One word of a game's language.
struct CAOSCommandInfo
{
    std::string name;       ///< in lower case
    std::string paramTypes; ///< one letter for each parameter
    std::string paramText;  ///< parameters for people; preferred to `paramTypes` where there is one
    std::string category;
    std::string tickBehavior; ///< "same", "next" or empty
    std::string description;
    CAOSTokenType type = CAOSTokenType::Unknown;
    bool takesClassifier = false;
    int classifierCount = 0; ///< 3 or 4 when `takesClassifier`
    bool definesScript = false;
    bool ceOnly = false;
    bool stringValued = false;
};

enum class BlockRole : int
{
    None,
    Open,
    Middle,
    Close,
};

/// The part that a word plays in a block, and the word that opens such a block.
struct BlockInfo
{
    std::string_view opener;
    BlockRole role = BlockRole::None;
};

/// The block that a word (in any case) opens, divides or closes. The same in every game.
BlockInfo GetBlockInfo(std::string_view word);

/// The command table of one game: every word that its engine knows. Look-ups ignore the case of ASCII letters.
/// What they return stays valid until the next load. Copies are independent.
class CAOSSyntax
{
public:
    /// Reads an engine's table, archive or text. On failure the table stays as it was.
    bool Load(const wxString& path);

    /// Reads which commands end a script's tick, into a loaded table.
    bool LoadTickBehavior(const wxString& path);

    void Clear();

    /// Whether a table with at least one word is loaded. Without one nothing can be said about any word.
    bool IsLoaded() const { return m_loaded; }

    /// The word as a statement where it is one, else as whatever it is.
    const CAOSCommandInfo* FindCommand(std::string_view name) const;
    /// The word as a value.
    const CAOSCommandInfo* FindValueInfo(std::string_view name) const;
    /// The word as a text value, or else as `FindValueInfo`: see the entry's `stringValued`.
    const CAOSCommandInfo* FindStringValueInfo(std::string_view name) const;
    /// The word when its first parameters are a classifier.
    const CAOSCommandInfo* FindClassifierCommand(std::string_view name) const;

    CAOSTokenType GetTokenType(std::string_view name) const;
    bool IsBlockStart(std::string_view word) const;
    bool IsBlockEnd(std::string_view word) const;
    bool IsBlockMid(std::string_view word) const;
    /// Whether the word is the first of a known command of several words.
    bool HasCompoundPrefix(std::string_view word) const;

    const std::set<std::string, std::less<>>& AllNames() const { return m_allNames; }
    int CeVersion() const { return m_ceVersion; }

    /// Registers a word, as the loaders do.
    void AddEntry(const CAOSCommandInfo& info);

private:
    using Entries = std::map<std::string, CAOSCommandInfo, std::less<>>;

    Entries m_commands;
    Entries m_values;
    Entries m_stringValues;
    std::set<std::string, std::less<>> m_allNames;
    int m_ceVersion = 0;
    bool m_loaded = false;
};
