#include "connection/GamePhrases.h"

#include "caos/CAOSSyntax.h"
#include "core/TextUtil.h"

std::string GamePhrases::PrintValue(std::string_view expression) const
{
    return std::string(ValuePrinter()) + ' ' + std::string(expression);
}

std::string GamePhrases::PrintText(std::string_view text) const
{
    return std::string(TextPrinter()) + ' ' + QuoteStr(m_game, text);
}

std::string GamePhrases::PrintValues(std::initializer_list<std::string_view> expressions, std::string_view join) const
{
    std::string script;
    for (std::string_view expression : expressions) {
        if (!script.empty())
            script.append(join).append(PrintText(" ")).append(join);
        script += PrintValue(expression);
    }
    return script;
}

std::string_view GamePhrases::PointerAgent(bool communityEdition, const CAOSSyntax& syntax)
{
    return communityEdition && syntax.FindValueInfo("hotr") ? "hotr" : "hots";
}
