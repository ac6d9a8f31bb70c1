#pragma once

#include "ByteBuilder.h"

/// Objects as Creatures 2 exports them.

inline const std::string kNothing = U16(0);

inline std::string NewClass(std::string_view name)
{
    return U16(0xFFFF) + U16(1) + U16(static_cast<unsigned>(name.size())) + std::string(name);
}

/// A gallery with two images, as the second new class of a file: 3 is the class, 4 the gallery.
inline const std::string kGallery = NewClass("CGallery") + U32(2) + "toys" + U32(0) + U32(0) + //
                                    NewClass("CImage") + std::string(13, 'i') +                // class 5, image 6
                                    U16(0x8005) + std::string(13, 'i');                        // image 7

/// What every object has before its scripts. The top object is 2, its class 1.
inline std::string Base(const std::string& scripts)
{
    std::string variables;
    for (int i = 0; i < 100; ++i)
        variables += U32(static_cast<std::uint32_t>(i == 7 ? -12 : 0));
    return U8(4) + U8(2) + U16(99) + U16(5) + std::string(5, '-') + U32(3) + std::string(16, '-') + kNothing + "-" +
           kGallery + U32(50) + "----" + kNothing + "----" + variables + U8(127) + U32(500) +
           U32(static_cast<std::uint32_t>(-1)) + U32(10) + "--------" + U32(40) + U32(20) + kNothing + "----" + U8(9) +
           "-" + scripts;
}

inline const std::string kScripts = U32(2) + U8(4) + U8(2) + U16(1) + U16(5) + U8(9) + "stim 1,ab" + //
                                    U8(0) + U8(1) + U16(2) + U16(3) + U8(0);

inline std::string Entity(const std::string& gallery, const std::string& animation)
{
    return gallery + U8(6) + U8(4) + U32(1000) + U32(11) + U32(22) +
           (animation.empty() ? U8(0) : U8(1) + "-" + animation);
}

/// The gallery is known by now.
inline const std::string kEntity = NewClass("Entity") + Entity(U16(4), "0 1 2R" + std::string(93, '\0'));

inline std::string SimpleObject(const std::string& entity)
{
    return NewClass("SimpleObject") + Base(kScripts) + entity + "----" + U8(0) + U8(1) + U8(2) + U8(3) + U16(1) +
           "--------" + U16(0xFFFF) + U32(1) + "--------";
}

inline std::string CompoundObject(std::string_view name, const std::string& parts)
{
    std::string places;
    for (unsigned i = 0; i < 6 * 4 + 3 * 3; ++i)
        places += U32(i);
    return NewClass(name) + Base(U32(0)) + parts + places;
}
