#include "agenteditor/AgentPages.h"

#include "agenteditor/AgentPropertiesPage.h"
#include "agenteditor/DependencyPage.h"
#include "agenteditor/DescriptionPage.h"
#include "agenteditor/EggPage.h"
#include "agenteditor/FilePage.h"
#include "agenteditor/OtherTagPage.h"
#include "agenteditor/PraySourcePage.h"
#include "agenteditor/ScriptPage.h"
#include "agenteditor/UnknownChunkPage.h"
#include "formats/Positions.h"
#include "toolkit/PageParts.h"
#include "toolkit/TextView.h"
#include "toolkit/WindowGeometry.h"

AgentPages::AgentPages(wxWindow* parent, AgentPageHost& host) : wxSimplebook(parent), m_host(host)
{
    AddPage(MakeEmptyPage(this, "Select an item in the tree to edit it."), wxString(), true);
    m_agent = Add<AgentPropertiesPage>();
    m_eggs = Add<EggPage>();
    m_description = Add<DescriptionPage>();
    m_dependency = Add<DependencyPage>();
    m_script = Add<ScriptPage>();
    m_otherTag = Add<OtherTagPage>();
    m_file = Add<FilePage>();
    m_unknownChunk = Add<UnknownChunkPage>();
    m_source = Add<PraySourcePage>();
    WindowGeometry::FitToFont(*this);
}

template<typename Page>
Page* AgentPages::Add()
{
    auto* page = new Page(this, m_host);
    AddPage(page, wxString());
    return page;
}

bool AgentPages::Show(const AgentItem& item)
{
    AgentPage* page = ChoosePage(item);
    if (m_current && m_current != page && !m_current->MayLeave())
        return false;
    m_item = item;
    if (page)
        page->ShowItem(item);
    BringUp(page);
    return true;
}

void AgentPages::Refresh()
{
    if (m_current == m_source)
        m_source->ShowItem(m_item);
    else
        Show(m_item);
}

bool AgentPages::ShowSource()
{
    if (m_current && !m_current->MayLeave())
        return false;
    m_source->Regenerate();
    BringUp(m_source);
    m_source->SetFocus();
    return true;
}

void AgentPages::RecoverSource(const UnappliedSource& source)
{
    BringUp(m_source);
    m_source->Recover(source);
}

bool AgentPages::HasUnappliedSource() const
{
    return m_current == m_source && m_source->HasChanges();
}

bool AgentPages::ApplySource(wxString& error)
{
    return !HasUnappliedSource() || m_source->Apply(error);
}

void AgentPages::RejectSource()
{
    if (HasUnappliedSource())
        m_source->Regenerate();
}

void AgentPages::ApplyTheme(const ThemeColors& colours)
{
    TextView::ApplyTheme(*this, colours);
}

AgentPage* AgentPages::ChoosePage(const AgentItem& item) const
{
    const AgentDocument& document = m_host.GetDocument();
    const AgentBlock* block = ItemAt(document.blocks, item.block);
    const auto pageIf = [](bool condition, AgentPage* page) { return condition ? page : nullptr; };
    switch (item.kind) {
    case AgentItem::File:
        return pageIf(ItemAt(document.files, item.index), m_file);
    case AgentItem::UnknownChunk:
        return pageIf(ItemAt(document.unknownChunks, item.index), m_unknownChunk);
    case AgentItem::InstallScript:
    case AgentItem::RemoveScript:
        return pageIf(document.GetScript(item.GetScript()), m_script);
    case AgentItem::AgentProperties:
        return block && block->kind == AgentBlockKind::Eggs ? m_eggs : pageIf(block, m_agent);
    case AgentItem::Description:
        return pageIf(block && ItemAt(block->descriptions, item.index), m_description);
    case AgentItem::Dependency:
        return pageIf(block && ItemAt(block->dependencies, item.index), m_dependency);
    case AgentItem::OtherIntTag:
        return pageIf(block && ItemAt(block->otherInts, item.index), m_otherTag);
    case AgentItem::OtherStringTag:
        return pageIf(block && ItemAt(block->otherStrings, item.index), m_otherTag);
    case AgentItem::Root:
    case AgentItem::Agent:
    case AgentItem::DescriptionsGroup:
    case AgentItem::DependenciesGroup:
    case AgentItem::ScriptsGroup:
    case AgentItem::OtherTagsGroup:
    case AgentItem::FilesGroup:
    case AgentItem::UnknownChunksGroup:
        break;
    }
    return nullptr;
}

void AgentPages::BringUp(AgentPage* page)
{
    if (m_current && m_current != page)
        m_current->OnLeft();
    m_current = page;
    ChangeSelection(page ? static_cast<std::size_t>(FindPage(page)) : 0);
}
