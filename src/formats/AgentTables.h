#pragma once

#include "formats/AgentDocument.h"

#include <span>
#include <string>
#include <string_view>

/// What the games and their users call the kinds, languages, file categories and tags of agents.

/// The chunk type of a kind, such as "AGNT".
const PrayFormat::ChunkType& AgentKindType(AgentBlockKind kind);

/// The kind with the game that it is for, as the user chooses it.
const char* AgentKindLabel(AgentBlockKind kind);

/// False when no kind of agent has this chunk type; `kind` then stays as it was.
bool AgentBlockKindFromTag(const PrayFormat::ChunkType& type, AgentBlockKind& kind);

/// The type of the chunks that carry a file.
inline constexpr PrayFormat::ChunkType kFileChunkType = {'F', 'I', 'L', 'E'};

bool IsSeaMonkeysKind(AgentBlockKind kind);

/// The kinds that a block of this kind can be turned into, itself among them, in the order in which they are offered.
std::span<const AgentBlockKind> InterchangeableKinds(AgentBlockKind kind);

struct DescriptionLanguage
{
    const char* name;
    const char* tag;
};

/// The languages in which an agent can describe itself, by number.
inline constexpr DescriptionLanguage kDescriptionLanguages[] = {
    {"English", "Agent Description"},   {"German", "Agent Description-de"},  {"Spanish", "Agent Description-es"},
    {"French", "Agent Description-fr"}, {"Italian", "Agent Description-it"}, {"Dutch", "Agent Description-nl"},
};

/// "Unknown" for a number that is no language.
const char* DescriptionLanguageName(int language);

struct DependencyCategory
{
    std::uint32_t number;
    const char* name;
    std::string_view extensions; ///< of the files that belong there, between blanks
};

/// The kinds of files that the games install, each into a folder of its own. The games refuse any other number.
inline constexpr DependencyCategory kDependencyCategories[] = {
    {1, "Sounds", " wav mng ogg "},
    {2, "Images", " c16 s16 s32 spr png bmp "},
    {3, "Genetics", " gen gno "},
    {4, "Body Data", " att "},
    {5, "Overlays", ""},
    {6, "Backgrounds", " blk blk32 "},
    {7, "Catalogue", " catalogue catal "},
    {10, "Creatures", " creature "},
    {11, "PRAY File", " agent agents ceagent seamonkeys pray "},
    {12, "Shaders", " ceshad "},
};

/// Null for a number that the games refuse.
const DependencyCategory* FindDependencyCategory(std::uint32_t number);

/// "Invalid" for a number that the games refuse.
const char* DependencyCategoryName(std::uint32_t number);

/// The category of files with this extension, which comes without its dot; Images when no category claims it.
std::uint32_t GuessCategoryFromExtension(const wxString& extension);

/// The tags that the reader and the writer know by name.
namespace Tags {
inline constexpr char AgentType[] = "Agent Type";
inline constexpr char Bioenergy[] = "Agent Bioenergy Value";
inline constexpr char SpriteFirstImage[] = "Agent Sprite First Image";
inline constexpr char WebIconBase[] = "Web Icon Base";
inline constexpr char ScriptCount[] = "Script Count";
inline constexpr char DependencyCount[] = "Dependency Count";
inline constexpr char AnimationFile[] = "Agent Animation File";
inline constexpr char AnimationGallery[] = "Agent Animation Gallery";
inline constexpr char AnimationString[] = "Agent Animation String";
inline constexpr char WebLabel[] = "Web Label";
inline constexpr char WebURL[] = "Web URL";
inline constexpr char WebIcon[] = "Web Icon";
inline constexpr char WebIconAnimString[] = "Web Icon Animation String";
inline constexpr char RemoveScript[] = "Remove script";

inline constexpr char Script[] = "Script"; ///< these three stand before a number
inline constexpr char Dependency[] = "Dependency";
inline constexpr char DependencyCategory[] = "Dependency Category";
} // namespace Tags

/// The name of a numbered tag, such as "Script 1".
std::string NumberedTag(const char* prefix, int n);

/// Whether a block of this kind keeps a field of its own in the tag, so that a custom tag of that name would go unread.
bool IsReservedIntTag(AgentBlockKind kind, std::string_view name);
bool IsReservedStringTag(AgentBlockKind kind, std::string_view name);

/// A tag that holds just one field of a block. The tables are in the order in which the tags are written.
template<typename Owner, typename Field>
struct FieldTag
{
    const char* name;
    Field Owner::*field;
};

inline constexpr FieldTag<AgentBlock, OptionalNumber> kNumberTags[] = {
    {Tags::Bioenergy, &AgentBlock::bioenergyValue},
    {Tags::SpriteFirstImage, &AgentBlock::spriteFirstImage},
    {Tags::WebIconBase, &AgentBlock::webIconBase},
};

inline constexpr FieldTag<AgentBlock, std::string> kTextTags[] = {
    {Tags::AnimationFile, &AgentBlock::animationFile},
    {Tags::AnimationGallery, &AgentBlock::animationGallery},
    {Tags::AnimationString, &AgentBlock::animationString},
    {Tags::WebLabel, &AgentBlock::webLabel},
    {Tags::WebURL, &AgentBlock::webUrl},
    {Tags::WebIcon, &AgentBlock::webIcon},
    {Tags::WebIconAnimString, &AgentBlock::webIconAnimationString},
};

inline constexpr FieldTag<AgentEggTags, std::string> kEggTags[] = {
    {"Genetics File", &AgentEggTags::geneticsFile},
    {"Mother Genetics File", &AgentEggTags::motherGeneticsFile},
    {"Father Genetics File", &AgentEggTags::fatherGeneticsFile},
    {"Egg Glyph File", &AgentEggTags::glyphFile},
    {"Egg Glyph File 2", &AgentEggTags::glyphFile2},
    {"Egg Gallery male", &AgentEggTags::galleryMale},
    {"Egg Gallery female", &AgentEggTags::galleryFemale},
    {"Egg Animation String", &AgentEggTags::animationString},
};
