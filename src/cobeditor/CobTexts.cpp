#include "cobeditor/CobTexts.h"

#include "caos/CAOSToken.h"
#include "caos/ScriptFormatter.h"
#include "core/GameText.h"
#include "core/Preferences.h"
#include "formats/CobScript.h"

namespace {

/// Whether the editor shows an "endm" that the stored script doesn't have.
bool GetsEndm(const CobScriptId& id, const std::string& stored)
{
    return id.kind == CobScriptKind::Event && !BodyHasTrailingEndm(stored);
}

std::string WithEndm(const std::string& stored)
{
    const std::vector<CAOSToken> tokens = TokenizeCAOS(stored);
    if (!tokens.empty() && tokens.back().kind == CAOSToken::Comment)
        return stored + "\nendm";
    return stored + (stored.empty() || stored.ends_with(',') ? "endm" : ",endm");
}

} // namespace

GameVersion GetGame(const CobDocument& document)
{
    return document.version == CobDocument::Version::C1 ? GameVersion::Creatures1 : GameVersion::Creatures2;
}

wxString FormatScriptForDisplay(const CobDocument& document, const CobScriptId& id, const CAOSSyntax& syntax)
{
    const std::string* stored = document.GetScript(id);
    if (!stored)
        return {};
    const std::string script = GetsEndm(id, *stored) ? WithEndm(*stored) : *stored;
    const Preferences& preferences = Preferences::Current();
    return wxString::FromUTF8(ScriptFormatter::ToMultiLine(
        DecodeGameText(script).utf8_string(), syntax, GetGame(document), std::nullopt,
        {.useTabs = preferences.indentUseTabs, .indentComments = preferences.indentComments}));
}

bool StoreScript(CobDocument& document, const CobScriptId& id, const wxString& text, const std::string* earlier,
                 wxString& error)
{
    std::string* stored = document.GetScript(id);
    if (!stored) {
        error = "This script is no longer in the document.";
        return false;
    }
    std::string script;
    wxString unmappable;
    if (!EncodeGameText(text, script, &unmappable)) {
        error = UnmappableGameTextMessage(unmappable);
        return false;
    }
    const std::vector<CAOSToken> code = TokenizeCode(script);
    if (GetsEndm(id, *stored) && !code.empty() && code.back().IsWord("endm"))
        script.erase(code.back().offset, code.back().text.size());

    if (IsLayoutOf(script, *stored))
        return true;
    std::string body = earlier && IsLayoutOf(script, *earlier) ? *earlier : FlattenCobScript(script);
    if (body != *stored) {
        *stored = std::move(body);
        document.modified = true;
    }
    return true;
}
