#include "formats/C2ObjectScript.h"

#include "caos/ScriptFormatter.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int kSuffersGravity = 128;

/// How the game makes objects of a class.
struct ObjectClass
{
    std::string_view name;
    int family;
    const char* command;
    bool isCompound;
    const char* lastArgument = "";
};

constexpr ObjectClass kClasses[] = {
    {"SimpleObject", 2, "new: simp ", false, " 0"},
    {"CallButton", 2, "new: cbtn ", false},
    {"Scenery", 1, "new: scen ", false},
    {"CompoundObject", 3, "new: comp ", true, " 0"},
    {"Vehicle", 3, "new: vhcl ", true},
    {"Lift", 3, "new: lift ", true},
};

/// Writes lines of words and numbers.
class Writer
{
public:
    template<typename... Parts>
    void Line(const Parts&... parts)
    {
        (Add(parts), ...);
        m_text += '\n';
    }
    /// A line for a value that a new object doesn't have by itself.
    void Setting(const char* command, std::int64_t value, std::int64_t usual)
    {
        if (value != usual)
            Line(command, value);
    }
    /// Stands above the first line that follows it.
    void Heading(const char* text) { m_heading = text; }
    template<typename... Parts>
    void LineBelowHeading(const Parts&... parts)
    {
        if (const char* heading = std::exchange(m_heading, nullptr))
            Line("\n* --- ", heading, " ---");
        Line(parts...);
    }

    std::string Take() { return std::move(m_text); }

private:
    void Add(std::string_view text) { m_text += text; }
    void Add(std::int64_t number) { m_text += std::to_string(number); }

    std::string m_text;
    const char* m_heading = nullptr;
};

const char* NameFamily(int family)
{
    constexpr const char* kNames[] = {"Unknown", "Scenery", "Simple", "Compound", "Creature"};
    return kNames[family >= 1 && family <= 4 ? family : 0];
}

std::string NameAttributes(std::uint32_t attributes)
{
    constexpr const char* kNames[] = {"Carryable", "Mouseable", "Activateable",   "Container",
                                      "Invisible", "Floatable", "Has Boundaries", "Suffers Gravity"};
    std::string names;
    for (std::size_t bit = 0; bit < std::size(kNames); ++bit) {
        if (attributes & 1u << bit)
            names += (names.empty() ? "" : " | ") + std::string(kNames[bit]);
    }
    return names.empty() ? "None" : names;
}

/// The number by which the game knows what a click does.
int FindClickBehaviour(const std::array<std::uint8_t, 3>& bytes)
{
    constexpr std::array<std::uint8_t, 3> kKnown[] = {{0, 255, 255}, {0, 0, 255}, {0, 2, 255}, {0, 1, 2}};
    const auto found = std::ranges::find(kKnown, bytes);
    return found == std::end(kKnown) ? 0 : static_cast<int>(found - kKnown) + 1;
}

/// Names come from whoever made the file, and must not end the comment that they stand in.
std::string InOneLine(std::string text)
{
    std::ranges::replace_if(
        text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return text;
}

void WriteDescription(Writer& out, const C2ObjectFile& object, const std::string& gallery)
{
    constexpr char kRule[] = "* ===================================================";
    out.Line(kRule);
    out.Line("* Object type: ", InOneLine(object.className));
    out.Line("* Classifier: ", NameFamily(object.family), " ", object.family, " ", object.genus, " ", object.species);
    out.Line("* Gallery: ", gallery, " (", object.galleryFrameCount, " images)");
    out.Line("* Attributes: ", object.attr, " (", NameAttributes(object.attr), ")");
    if (object.hasEntity)
        out.Line("* Position: (", object.entity.x, ", ", object.entity.y, ")");
    out.Line(kRule, "\n");
}

void WriteScripts(Writer& out, const C2ObjectFile& object)
{
    if (!object.scripts.empty())
        out.Line("* --- Install Scripts ---");
    for (const C2ObjectScript& script : object.scripts) {
        out.Line(ScriptFormatter::ToMultiLine(script.text, CAOSSyntax(), GameVersion::Creatures2,
                                              ScriptKey{script.family, script.genus, script.species, script.event},
                                              {.indentWidth = 0}),
                 "\n");
    }
}

void WriteSettings(Writer& out, const C2ObjectFile& object, int usualFamily, bool hasBehaviour)
{
    if (object.genus != 0 || object.species != 0 || object.family != usualFamily)
        out.Line("setv cls2 ", object.family, " ", object.genus, " ", object.species);
    out.Setting("setv attr ", object.attr, 0);
    const int click = FindClickBehaviour(object.clickBehaviour);
    if (hasBehaviour && (click != 0 || object.touchBehaviour != 0))
        out.Line("bhvr ", click, " ", object.touchBehaviour);
    out.Setting("setv accg ", object.accg, 10);
    out.Setting("setv rest ", object.rest, 40);
    out.Setting("setv aero ", object.aero, 20);
    out.Setting("setv size ", object.size, 127);
    out.Setting("setv rnge ", object.rnge, 500);
    out.Setting("setv thrt ", object.thrt, 0);
    out.Setting("tick ", object.tick, 0);

    out.Heading("Object Variables");
    for (std::size_t i = 0; i < object.objectVariables.size(); ++i) {
        if (object.objectVariables[i] != 0)
            out.LineBelowHeading("setv ov", i < 10 ? "0" : "", i, " ", object.objectVariables[i]);
    }
}

void WriteImage(Writer& out, const C2Entity& entity, std::uint32_t firstImage)
{
    out.Setting("base ", entity.baseImage, firstImage);
    if (entity.animating && !entity.animation.empty())
        out.Line("anim [", InOneLine(entity.animation), "]");
    else if (entity.currentImage > entity.baseImage)
        out.Line("pose ", entity.currentImage - entity.baseImage);
}

void WriteParts(Writer& out, const C2ObjectFile& object)
{
    out.Line("\n* --- Additional Parts ---");
    for (std::size_t i = 1; i < object.parts.size(); ++i) {
        const C2ObjectPart& part = object.parts[i];
        if (part.present)
            out.Line("new: part ", i, " ", part.relX, " ", part.relY, " ", part.baseImage, " ", part.plane);
    }
    out.Heading("Hotspots");
    for (std::size_t i = 0; i < object.hotspots.size(); ++i) {
        const auto& spot = object.hotspots[i];
        const auto isAll = [&spot](int value) { return std::ranges::count(spot, value) == std::ssize(spot); };
        if (!isAll(0) && !isAll(-1))
            out.LineBelowHeading("spot ", i, " ", spot[0], " ", spot[1], " ", spot[2], " ", spot[3]);
    }
    out.Heading("Knobs");
    for (std::size_t i = 0; i < object.knobs.size(); ++i) {
        const auto& knob = object.knobs[i];
        if (knob[0] >= 0)
            out.LineBelowHeading("knob ", i, " ", knob[0], " ", knob[1], " ", knob[2]);
    }
}

} // namespace

std::string MakeObjectScript(const C2ObjectFile& object)
{
    const auto type = std::ranges::find(kClasses, object.className, &ObjectClass::name);
    const bool isKnown = type != std::end(kClasses);
    const bool isCompound = isKnown && type->isCompound;
    const C2Entity* mainPart = !object.parts.empty() && object.parts.front().present ? &object.parts.front() : nullptr;
    const C2Entity* simple = object.hasEntity ? &object.entity : nullptr;
    const C2Entity* shown = isCompound ? mainPart : simple;
    const std::uint32_t firstImage = isKnown && shown ? shown->baseImage : 0;
    const std::string gallery = InOneLine(object.galleryName);

    Writer out;
    WriteDescription(out, object, gallery);
    WriteScripts(out, object);
    out.Line("* --- Create Object ---");
    if (isCompound)
        out.Line(type->command, gallery, " ", object.galleryFrameCount, " ", firstImage, type->lastArgument);
    else if (isKnown)
        out.Line(type->command, gallery, " ", object.galleryFrameCount, " ", firstImage, " ", shown ? shown->plane : 0,
                 type->lastArgument);
    out.Line();
    WriteSettings(out, object, isKnown ? type->family : 0, isKnown && type->family == 2);
    if (simple)
        WriteImage(out, *simple, firstImage);
    if (isCompound && object.parts.size() > 1)
        WriteParts(out, object);
    out.Line();
    if (const C2Entity* placed = simple ? simple : mainPart)
        out.Line("mvto ", placed->x, " ", placed->y);
    if (object.grav >= 0 || object.attr & kSuffersGravity)
        out.Line("setv grav 1");
    return out.Take();
}
