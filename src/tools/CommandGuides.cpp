#include "tools/CommandGuides.h"

#include "caos/CAOSGuideGenerator.h"
#include "connection/AsyncGameExecutor.h"
#include "connection/GameReply.h"
#include "core/FileUtil.h"
#include "core/ProcessRunner.h"
#include "core/UserDirs.h"
#include "core/WebAddress.h"
#include "ui/CommandIds.h"
#include "ui/OutputPanel.h"

struct CommandGuides::Guide
{
    int command;
    const char* question; ///< for the games that write it themselves
    const char* failure;
    decltype(&CAOSGuideGenerator::GenerateAlphabetical) generate;
};

CommandGuides::CommandGuides(IAppFrame& frame) : m_frame(frame)
{
    static constexpr Guide kGuides[] = {
        {ID_HelpGuideAlphabetical, "dbg: html 0", "Failed to retrieve alphabetical guide from game.",
         CAOSGuideGenerator::GenerateAlphabetical},
        {ID_HelpGuideCategorical, "dbg: html 1", "Failed to retrieve categorical guide from game.",
         CAOSGuideGenerator::GenerateCategorical},
    };
    for (const Guide& guide : kGuides)
        frame.GetCommands().Add(guide.command, [this, &guide] { Show(guide); });
}

void CommandGuides::Show(const Guide& guide)
{
    const GameVersion game = m_frame.GetGameVersion();
    if (IsNewerGame(game)) {
        AskGame(guide);
        return;
    }
    // The mark in front tells browsers that the page is UTF-8.
    Open("\xEF\xBB\xBF" +
         guide.generate(m_frame.GetReference(), m_frame.GetSyntax(), m_frame.GetValueDecodeInfo(), game));
}

void CommandGuides::AskGame(const Guide& guide)
{
    m_frame.WhenConnected(m_guard.Wrap([this, &guide] {
        m_frame.GetAsyncExecutor().Execute(
            guide.question, m_guard.Wrap([this, &guide](bool ok, const std::string& reply, int errorCode) {
                if (ok && errorCode == 0 && !reply.empty() && !IsEngineRejection(reply))
                    Open(reply);
                else
                    ReportError(m_frame, guide.failure);
            }));
    }));
}

void CommandGuides::Open(const std::string& page)
{
    wxString error;
    if (!OpenHtmlInBrowser(page, error))
        ReportError(m_frame, error);
}

bool OpenHtmlInBrowser(const std::string& html, wxString& error)
{
    const wxString path = UserDirs::Runtime() + "/caos_guide.html";
    if (!FileUtil::AtomicWrite(path, FileUtil::AsBytes(html), error))
        return false;
    if (StartProcess({"xdg-open", FileAddress(FileUtil::ToNativePath(path))}))
        return true;
    error = "No browser could be started. The page is in " + path;
    return false;
}
