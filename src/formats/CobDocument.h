#pragma once

#include "formats/CobImage.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// A file that a Creatures 2 agent needs.
struct CobRequiredFile
{
    std::uint16_t type = 0; ///< 0 sprite, 1 sound
    std::string name;
};

/// One agent of an object file. Creatures 1 (C1) and Creatures 2 (C2) each keep some fields that the other lacks.
struct CobAgent
{
    std::uint16_t quantityAvailable = 1;
    std::uint32_t lastUsage = 0;     ///< C2: seconds since 1970, 0 for never
    std::uint32_t reuseInterval = 0; ///< C2: seconds
    std::uint32_t expiryDay = 0;     ///< all three are 0 when the agent doesn't expire
    std::uint32_t expiryMonth = 0;
    std::uint32_t expiryYear = 0;
    std::string name;
    std::string description;
    std::vector<std::string> installScripts; ///< C2: at most one
    std::string removeScript;                ///< C2
    std::vector<std::string> eventScripts;
    std::vector<CobRequiredFile> requiredFiles; ///< C2
    CobImage picture;                           ///< whoever changes it empties `c1PictureIndices`

    std::array<std::uint8_t, 12> c2Reserved{};
    std::vector<std::uint8_t> c1PictureIndices; ///< the picture as the file holds it, but with the top row first
    std::uint16_t pictureExtraWord = 0;         ///< C1: follows the picture's size
    std::uint16_t quantityUsed = 0;             ///< C1
    std::uint16_t sprinkle = 0;                 ///< C1: 1 when all units are injected at once
    std::vector<std::uint8_t> c1TrailingBytes;
};

/// Who wrote a Creatures 2 file, and when.
struct CobAuthor
{
    bool present = false;
    std::uint8_t day = 0;
    std::uint8_t month = 0;
    std::uint16_t year = 0;
    std::uint8_t version = 0;
    std::uint8_t revision = 0;
    std::string name;
    std::string email;
    std::string webUrl;
    std::string comments;
};

/// A file that travels inside a Creatures 2 object file.
struct CobEmbeddedFile
{
    std::uint16_t type = 0; ///< 0 sprite, 1 sound
    std::uint32_t reserved = 0;
    std::string name;
    std::vector<std::uint8_t> data;
};

/// A block that the program doesn't understand and keeps as it is.
struct CobUnknownBlock
{
    std::array<char, 4> id{};
    std::vector<std::uint8_t> data;
};

enum class CobBlockKind : std::int32_t
{
    Agent = 0,
    Author = 1,
    EmbeddedFile = 2,
    UnknownBlock = 3,
};

/// Names a block by its kind and its position in the document's list of that kind.
struct CobBlockOrderEntry
{
    CobBlockKind kind = CobBlockKind::Agent;
    std::int32_t index = 0;

    bool operator==(const CobBlockOrderEntry&) const = default;
};

enum class CobScriptKind : std::int32_t
{
    Install = 0,
    Remove = 1,
    Event = 2,
};

/// Names one script of a document.
struct CobScriptId
{
    std::int32_t agent = 0;
    CobScriptKind kind = CobScriptKind::Install;
    std::int32_t index = 0; ///< of no meaning for the remove script

    bool operator==(const CobScriptId&) const = default;
};

/// An object file (COB, or RCB for a remover) of Creatures 1 or 2. All texts are game text.
struct CobDocument
{
    enum class Version : int
    {
        C1 = 0,
        C2 = 1,
    };

    Version version = Version::C2;
    CobAuthor author;
    std::vector<CobAgent> agents; ///< C1: exactly one
    std::vector<CobEmbeddedFile> embeddedFiles;
    std::vector<CobUnknownBlock> unknownBlocks;

    /// The blocks in the order of the file. Those without an entry are saved after those that have one.
    std::vector<CobBlockOrderEntry> blockOrder;
    bool modified = false;

    /// The script's text, or null when the document has no such script.
    std::string* GetScript(const CobScriptId& id);
    const std::string* GetScript(const CobScriptId& id) const;
};

/// Whether a stored script ends in "endm", not counting blanks and commas after it.
bool BodyHasTrailingEndm(std::string_view body);
