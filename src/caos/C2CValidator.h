#pragma once

#include "caos/HeaderValidator.h"
#include "core/GameVersion.h"

/// Checks the CAOS2COB header of a script for Creatures 1 or 2, which tells how to build an object file from it.
class C2CValidator : private HeaderValidator
{
public:
    C2CValidator() : HeaderValidator("CAOS2COB") {}

    /// Every problem of the header, in the order found. A script without a directive has none.
    std::vector<ValidationError> Validate(std::string_view text, GameVersion gameVersion);

private:
    void CheckTag(const Tag& tag) override;
    void CheckCommand(const Command& command) override;
    void CheckDate(const Tag& tag);
    void CheckInteger(const Tag& tag);
    void CheckNames(GameVersion gameVersion);

    GameVersion m_nameGame = GameVersion::Unknown; ///< the game of the latest name directive
    int m_nameLine = 0;
    int m_cobFileLine = 0;
};
