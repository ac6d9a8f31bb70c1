#pragma once

#include "formats/PrayFormat.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// What an agent chunk describes, and for which game.
enum class AgentBlockKind : int
{
    Agnt = 0, ///< Creatures 3
    Dsag = 1, ///< Docking Station
    Cvag = 2, ///< Creatures Village
    Live = 3, ///< a creature of Sea-Monkeys
    Mach = 4, ///< a machine of Sea-Monkeys
    Monk = 5, ///< a monkey of Sea-Monkeys
    Hand = 6, ///< the hand of Sea-Monkeys
    Eggs = 7, ///< eggs for the egg layer
    Count     ///< how many kinds there are
};

struct AgentDescription
{
    int language = 0; ///< a position in `kDescriptionLanguages`
    std::string text;

    bool operator==(const AgentDescription&) const = default;
};

struct AgentDependency
{
    std::string file;
    std::uint32_t category = 0; ///< a number of `kDependencyCategories`

    bool operator==(const AgentDependency&) const = default;
};

/// A number that a block may leave out. It keeps its value while it isn't present.
struct OptionalNumber
{
    bool present = false;
    std::uint32_t value = 0;

    bool operator==(const OptionalNumber& other) const
    {
        return present == other.present && (!present || value == other.value);
    }
};

/// What a block of the kind `Eggs` has in place of descriptions, animation, web fields and scripts.
struct AgentEggTags
{
    std::string geneticsFile;
    std::string motherGeneticsFile;
    std::string fatherGeneticsFile;
    std::string glyphFile;
    std::string glyphFile2;
    std::string galleryMale;
    std::string galleryFemale;
    std::string animationString;

    bool operator==(const AgentEggTags&) const = default;
};

/// One agent of a file. Texts are game text.
struct AgentBlock
{
    AgentBlockKind kind = AgentBlockKind::Dsag;
    std::string name;
    bool compressed = true; ///< whether the file stores the block compressed

    std::uint32_t agentType = 0;
    std::vector<AgentDescription> descriptions;
    std::string animationFile;
    std::string animationGallery;
    std::string animationString;
    OptionalNumber spriteFirstImage;
    OptionalNumber bioenergyValue;
    std::string webLabel;
    std::string webUrl;
    std::string webIcon;
    std::string webIconAnimationString;
    OptionalNumber webIconBase;
    std::optional<std::string> removeScript;
    std::vector<std::string> installScripts;
    std::vector<AgentDependency> dependencies;
    AgentEggTags eggs;

    /// Every tag that has no field above.
    std::vector<std::pair<std::string, std::uint32_t>> otherInts;
    std::vector<std::pair<std::string, std::string>> otherStrings;

    /// What the file has of the block; empty for a new one. The block is saved as these bytes as long as they still say
    /// what the fields say, so that tags stay where the agent's maker put them.
    ChunkData sourceData;

    bool operator==(const AgentBlock&) const = default;
};

/// A file that travels inside the agent file.
struct AgentFileBlock
{
    std::string name;
    bool compressed = true;
    ChunkData data;

    bool operator==(const AgentFileBlock&) const = default;
};

/// A chunk that the program doesn't understand and keeps as it is.
struct AgentUnknownChunk
{
    PrayFormat::ChunkType type{};
    std::string name;
    bool compressed = false;
    ChunkData data;

    bool operator==(const AgentUnknownChunk&) const = default;
};

/// Names a chunk by the list that it is in and its position there.
struct AgentBlockOrderEntry
{
    enum Kind : int
    {
        Agent = 0, ///< in `blocks`
        File = 1,  ///< in `files`
        Other = 2, ///< in `unknownChunks`
    };

    Kind kind = Agent;
    int index = 0;

    bool operator==(const AgentBlockOrderEntry&) const = default;
};

/// Names one script of a document.
struct AgentScriptId
{
    enum Kind : int
    {
        Install = 0,
        Remove = 1,
    };

    int block = 0;
    Kind kind = Install;
    int index = 0; ///< the number of an install script, from 1

    bool operator==(const AgentScriptId&) const = default;
};

/// An agent file as the editor works on it.
struct AgentDocument
{
    std::vector<AgentBlock> blocks;
    std::vector<AgentFileBlock> files;
    std::vector<AgentUnknownChunk> unknownChunks;

    /// The places of the chunks in the file. Chunks without an entry are saved after those that have one.
    std::vector<AgentBlockOrderEntry> order;

    bool modified = false;

    /// The script's text, or null when the document has no such script.
    std::string* GetScript(const AgentScriptId& id);
    const std::string* GetScript(const AgentScriptId& id) const;
};
