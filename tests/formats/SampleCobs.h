#pragma once

#include "ByteBuilder.h"

/// Small object files that use every field.

/// A Creatures 2 block.
inline std::string Block(std::string_view id, const std::string& data)
{
    return std::string(id) + U32(static_cast<std::uint32_t>(data.size())) + data;
}

/// The numbers of an agent block. The last twelve bytes mean nothing to the program.
inline const std::string kAgentNumbers = U16(7) + U32(1000) + U32(60) + U8(31) + U8(12) + U16(1999) + "reservedbyte";

/// What follows an agent's event scripts: two required files and a picture of 2 x 1.
inline const std::string kAgentRest =
    U16(2) + U16(0) + Z("toys.s16") + U16(1) + Z("ding.wav") + U16(2) + U16(1) + U16(0) + U16(0xF800);

inline const std::string kToyBlock =
    Block("agnt", kAgentNumbers + Z("Toy") + Z("A toy") + Z("inst,setv toys 1") + Z("rtar 2 1 4,kill targ") + U16(3) +
                      Z("scrp 2 1 4 1,stim 1,endm") + Z("") + Z("stim 3") + kAgentRest);

inline const std::string kAuthorBlock = Block("auth", U8(24) + U8(12) + U16(1998) + U8(2) + U8(5) + Z("Ann") +
                                                          Z("ann@example.org") + Z("example.org") + Z("Hello"));

inline const std::string kFileBlock = Block("file", U16(1) + U32(77) + U32(3) + Z("ding.wav") + "abc");

inline const std::string kCob2 =
    "cob2" + kFileBlock + kToyBlock + Block("abcd", "kept") + kAuthorBlock +
    Block("agnt", kAgentNumbers + Z("") + Z("") + Z("") + Z("") + U16(0) + U16(0) + U16(0) + U16(0));

inline const std::string kCob1Header =
    U16(1) + U16(5) + U32(12) + U32(31) + U32(1999) + U16(2) + U16(2) + U16(3) + U16(1);

/// A picture of 2 x 3, bottom row first.
inline const std::string kCob1Rest = U32(2) + U32(3) + U16(9) + "efcdab" + U8(4) + "Ball" + U8(0) + "trailing";

/// The longest script has its length in three bytes.
inline const std::string kCob1 = kCob1Header + U8(23) + "scrp 2 1 5 1,stim,endm," + U8(0) + U8(255) + U16(300) +
                                 std::string(300, 'x') + U8(4) + "inst" + kCob1Rest;
