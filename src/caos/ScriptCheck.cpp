#include "caos/ScriptCheck.h"

#include "caos/C2CValidator.h"
#include "caos/C2PValidator.h"
#include "caos/CAOSValidator.h"

std::vector<ValidationError> ValidateForGame(std::string_view text, const CAOSSyntax& syntax, GameVersion game)
{
    std::vector<ValidationError> errors = CAOSValidator(syntax, game).Validate(text);
    const std::vector<ValidationError> header =
        IsNewerGame(game) ? C2PValidator().Validate(text) : C2CValidator().Validate(text, game);
    errors.insert(errors.end(), header.begin(), header.end());
    SortByLine(errors);
    return errors;
}
