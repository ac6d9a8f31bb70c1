#include "cobeditor/CobPages.h"

#include "cobeditor/AuthorPage.h"
#include "cobeditor/CobAgentPage.h"
#include "cobeditor/EmbeddedFilesPage.h"
#include "cobeditor/FilePreviewPage.h"
#include "cobeditor/PicturePage.h"
#include "cobeditor/RequiredFilesPage.h"
#include "cobeditor/ScriptInfoPage.h"
#include "formats/Positions.h"
#include "toolkit/PageParts.h"
#include "toolkit/TextView.h"
#include "toolkit/WindowGeometry.h"

CobPages::CobPages(wxWindow* parent, CobPageHost& host) : wxSimplebook(parent), m_host(host)
{
    AddPage(MakeEmptyPage(this, "Select a node from the tree to view its properties."), wxString(), true);
    m_agent = Add<CobAgentPage>();
    m_author = Add<AuthorPage>();
    m_picture = Add<PicturePage>();
    m_requiredFiles = Add<RequiredFilesPage>();
    m_embeddedFiles = Add<EmbeddedFilesPage>();
    m_script = Add<ScriptInfoPage>();
    m_file = Add<FilePreviewPage>();
    WindowGeometry::FitToFont(*this);
}

template<typename Page>
CobPage* CobPages::Add()
{
    auto* page = new Page(this, m_host);
    AddPage(page, wxString());
    return page;
}

void CobPages::Show(const CobItem& item)
{
    m_item = item;
    CobPage* page = ChoosePage(item);
    if (page)
        page->ShowItem(item);
    ChangeSelection(page ? static_cast<std::size_t>(FindPage(page)) : 0);
}

void CobPages::Refresh()
{
    Show(m_item);
}

void CobPages::ApplyTheme(const ThemeColors& colours)
{
    TextView::ApplyTheme(*this, colours);
}

CobPage* CobPages::ChoosePage(const CobItem& item) const
{
    const CobDocument& document = m_host.GetDocument();
    const CobAgent* agent = ItemAt(document.agents, item.agent);
    const auto pageIf = [](bool condition, CobPage* page) { return condition ? page : nullptr; };
    switch (item.kind) {
    case CobItem::Author:
        return m_author;
    case CobItem::Agent:
    case CobItem::AgentProperties:
        return pageIf(agent, m_agent);
    case CobItem::InstallScript:
    case CobItem::RemoveScript:
    case CobItem::EventScript:
        return pageIf(agent, m_script);
    case CobItem::Picture:
        return pageIf(agent, m_picture);
    case CobItem::RequiredFiles:
        return pageIf(agent, m_requiredFiles);
    case CobItem::RequiredFile:
        return pageIf(agent && ItemAt(agent->requiredFiles, item.index), m_file);
    case CobItem::EmbeddedFiles:
        return m_embeddedFiles;
    case CobItem::EmbeddedFile:
        return pageIf(ItemAt(document.embeddedFiles, item.index), m_file);
    case CobItem::Root:
    case CobItem::EventScripts:
        break;
    }
    return nullptr;
}
