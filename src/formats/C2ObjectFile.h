#pragma once

#include <wx/string.h>

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// The part of an object that is seen in the world.
struct C2Entity
{
    std::uint32_t currentImage = 0;
    std::uint32_t baseImage = 0;
    std::uint32_t plane = 0;
    std::int32_t x = 0;
    std::int32_t y = 0;
    bool animating = false;
    std::string animation;
};

struct C2ObjectScript
{
    std::int32_t family = 0;
    std::int32_t genus = 0;
    std::int32_t species = 0;
    std::int32_t event = 0;
    std::string text;
};

struct C2ObjectPart : C2Entity
{
    bool present = false;
    std::int32_t relX = 0;
    std::int32_t relY = 0;
};

/// One object that Creatures 2 exported to a file (.c2ob). Texts are game text.
struct C2ObjectFile
{
    std::string className; ///< such as "SimpleObject", "Scenery", "CallButton", "CompoundObject", "Vehicle" or "Lift"
    std::int32_t family = 0;
    std::int32_t genus = 0;
    std::int32_t species = 0;
    std::uint32_t attr = 0;
    std::string galleryName; ///< of its sprite file
    std::int32_t galleryFrameCount = 0;
    std::uint32_t tick = 0;
    std::array<std::int32_t, 100> objectVariables{};
    std::uint8_t size = 0;
    std::int32_t rnge = 0;
    std::int32_t grav = 0;
    std::int32_t accg = 0;
    std::int32_t rest = 0;
    std::int32_t aero = 0;
    std::uint8_t thrt = 0;
    std::vector<C2ObjectScript> scripts;

    // Simple objects
    bool hasEntity = false;
    C2Entity entity;
    std::array<std::uint8_t, 3> clickBehaviour{};
    std::uint8_t touchBehaviour = 0;

    // Compound objects
    std::vector<C2ObjectPart> parts;                       ///< the first is the main part
    std::array<std::array<std::int32_t, 4>, 6> hotspots{}; ///< left, top, right, bottom
    std::array<std::array<std::int32_t, 3>, 3> knobs{};
};

/// Reads a whole file. On failure `error` says why and where, and the object is of no use.
bool ReadC2ObjectFile(std::span<const std::uint8_t> data, C2ObjectFile& object, wxString& error);
