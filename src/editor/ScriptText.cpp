#include "editor/ScriptText.h"

#include "caos/ClassifierNames.h"
#include "caos/GameTables.h"
#include "caos/ScriptFormatter.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "ui/IAppFrame.h"

std::shared_ptr<const CAOSSyntax> GetCommands(IAppFrame& frame, GameVersion game)
{
    if (game == frame.GetGameVersion())
        return {std::shared_ptr<void>(), &frame.GetSyntax()};
    return std::make_shared<CAOSSyntax>(LoadGameCommands(game).syntax);
}

wxString ScriptTitle(IAppFrame& frame, const ScriptKey& key)
{
    const ClassifierNames& names = frame.GetClassifierNames();
    std::string title = ToString(key);
    if (const std::string species = names.GetSpeciesName(key.family, key.genus, key.species); !species.empty())
        title += " (" + species + ")";
    if (const std::string event = names.GetEventName(key.event); !event.empty())
        title += " [" + event + "]";
    return FileUtil::DecodeUtf8OrLatin1(title.data(), title.size());
}

std::string LayOutScript(IAppFrame& frame, const std::optional<ScriptKey>& key, std::string_view body)
{
    const Preferences& preferences = Preferences::Current();
    const LayoutOptions layout = {.indentWidth = preferences.tabWidth,
                                  .useTabs = preferences.indentUseTabs,
                                  .indentComments = preferences.indentComments};
    return ScriptFormatter::ToMultiLine(body, frame.GetSyntax(), frame.GetGameVersion(), key, layout);
}
