#pragma once

#include "caos/ClassifierNames.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

/// Reads the names of agents and of agent categories from the catalogues of the newer engines.
class CatalogueParser
{
public:
    /// Cuts a catalogue into tokens.
    class Lexer
    {
    public:
        enum class TokenKind : int
        {
            String,
            Number,
            Word,
            End,
            Error,
        };

        /// The text must outlive the lexer.
        explicit Lexer(std::string_view text) : m_text(text) {}

        /// Reads the next token. `out` receives a string without its quotes and escapes, or the other token's text.
        TokenKind GetToken(std::string& out);

    private:
        bool SkipBlanksAndComments();
        TokenKind ReadString(std::string& out);

        std::string_view m_text;
        std::size_t m_position = 0;
    };

    /// Adds the names of one file to those that are there, which stay unless the file says OVERRIDE. Stops with false
    /// at the first fault; what came before it is kept.
    static bool ParseFile(const std::filesystem::path& path, ClassifierNames::SpeciesNames& speciesNames,
                          ClassifierNames::CategoryNames* categoryNames);
    static bool ParseText(std::string_view text, ClassifierNames::SpeciesNames& speciesNames,
                          ClassifierNames::CategoryNames* categoryNames);

    /// Whether a block's name is "Agent Help" and three numbers.
    static bool ParseAgentHelpTag(std::string_view name, int& family, int& genus, int& species);

    /// The folders with the catalogues of the game to which a bootstrap folder belongs.
    static std::vector<std::filesystem::path> FindDirectoriesFromBootstrap(const std::filesystem::path& bootstrapPath);
};
