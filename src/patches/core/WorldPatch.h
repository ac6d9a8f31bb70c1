#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Patches to Creatures 1 and 2 worlds: what a patch file says, and what it does to the scripts of a world.
///
/// All texts are game text, kept byte for byte. Scripts are named by their classifier: "family genus species event".
namespace WorldPatch {

/// The comment lines at the top of a patch that describe it.
struct Metadata
{
    std::string title;
    std::vector<std::string> description; ///< one paragraph each
    std::vector<std::string> required;    ///< names of other patch files
    bool defaultOn = true;                ///< whether new worlds get the patch unasked
    std::string setting;                  ///< name of a registry value
    std::vector<std::string> errors;
};

/// A script that the world must have, with these texts in it, before the patch is applied.
struct Need
{
    std::string classifier;
    std::vector<std::string> fragments;
};

struct Hunk
{
    std::string original;
    std::string replacement;

    bool operator==(const Hunk&) const = default;
};

enum class ScriptOpKind : int
{
    Edit,        ///< replaces fragments of a script
    Add,         ///< installs a script where there is none
    Remove,      ///< removes a script that holds all the fragments
    RemoveExact, ///< removes a script with just this text; made only by reversing an `Add`
};

/// One change to one event script.
struct ScriptOp
{
    ScriptOpKind kind = ScriptOpKind::Edit;
    std::string classifier;
    std::vector<Hunk> hunks;
    std::string caos; ///< the whole script of an `Add` or `RemoveExact`
};

/// Changes to the remove scripts of the object files that hold an agent.
struct CobEdit
{
    std::string agentName;
    std::vector<Hunk> hunks;
};

struct GenomeTarget
{
    bool hatchery = false;
    std::vector<std::string> names; ///< genomes; none for the hatchery
};

enum class GeneOpKind : int
{
    Edit,
    Add,
    Remove, ///< made only by reversing an `Add`
};

struct CodonEdit
{
    std::int64_t codon = 0;
    std::uint8_t oldValue = 0;
    std::uint8_t newValue = 0;
};

struct GeneOp
{
    GeneOpKind kind = GeneOpKind::Edit;
    std::uint8_t type = 0;
    std::uint8_t subtype = 0;
    std::uint8_t id = 0;
    std::vector<CodonEdit> codonEdits;
    std::vector<std::uint8_t> header; ///< of an added gene: generation, switch-on age, flags, mutability
    std::vector<std::uint8_t> codons; ///< of an added gene
};

/// Gene changes, each made to every target.
struct GenomeEdit
{
    std::vector<GenomeTarget> targets;
    std::vector<GeneOp> geneOps;
};

/// A whole patch file. One with errors is skipped by whoever applies patches.
struct PatchFile
{
    std::vector<Need> needs;
    std::vector<ScriptOp> ops;
    std::vector<CobEdit> cobEdits;
    std::vector<GenomeEdit> genomeEdits;
    std::string run; ///< CAOS to run once the scripts are changed
    Metadata metadata;
    std::vector<std::string> errors;
};

/// Reads a patch. Never fails: what is wrong with the text stands in `errors`, the first thousand problems at most.
PatchFile ParsePatch(std::string_view text);

/// Reads just the header of a patch.
Metadata ParseMetadata(std::string_view text);

/// The text without the header lines that `ParseMetadata` understands.
std::string WithoutMetadata(std::string_view text);

/// The pieces in which the CAOS source of a patch folder takes effect, in order: stretches of install script, and for
/// each event script a "scrx" of its classifier and then the script itself.
std::vector<std::string> ParseCos(std::string_view text);

} // namespace WorldPatch
