#pragma once

#include "caos/VariableDescriptions.h"
#include "core/TextUtil.h"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace VariableDescriptions {

/// The edit that makes a script say this about a variable, and nothing else: it changes the line that counts so far,
/// adds one, or takes the line out when there is no longer anything to say. Nothing when the script stays as it is.
std::optional<TextReplacement> PlaceVarMeta(std::string_view script, const VarMeta& meta, const Keywords& keywords);

/// The handwritten descriptions that can become metadata, in the order of their lines. Those of variables that have
/// metadata already can't.
std::vector<Definition> FindConvertibleDefinitions(std::string_view script, const Keywords& keywords);

/// The edits, to be made one after the other, that turn handwritten descriptions into metadata at the head of a script.
/// What the script no longer says is left out. With `asNames` the texts become the variables' names.
std::vector<TextReplacement> ConvertDefinitions(std::string_view script, std::span<const Definition> chosen,
                                                bool asNames, const Keywords& keywords);

} // namespace VariableDescriptions
