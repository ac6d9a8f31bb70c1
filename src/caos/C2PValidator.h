#pragma once

#include "caos/HeaderValidator.h"

/// Checks the CAOS2PRAY header of a script for the newer games, which tells how to build an agent file from it.
class C2PValidator : private HeaderValidator
{
public:
    C2PValidator() : HeaderValidator("CAOS2PRAY") {}

    /// Every problem of the header, in the order found. A script without a directive has none.
    std::vector<ValidationError> Validate(std::string_view text);

private:
    void CheckTag(const Tag& tag) override;
    void CheckCommand(const Command& command) override;

    int m_prayFileLine = 0;
};
