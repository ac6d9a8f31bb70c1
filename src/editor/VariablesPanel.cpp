#include "editor/VariablesPanel.h"

#include "caos/VariableEdits.h"
#include "core/ThemeColors.h"
#include "editor/CaosEditorPanel.h"
#include "editor/VariableDialogs.h"
#include "toolkit/AccessibleName.h"
#include "toolkit/ShortText.h"
#include "toolkit/ToolkitColour.h"

#include <wx/frame.h>
#include <wx/htmllbox.h>
#include <wx/menu.h>
#include <wx/msgdlg.h>
#include <wx/sizer.h>
#include <wx/textdlg.h>
#include <wx/wupdlock.h>

#include <algorithm>

using namespace VariableDescriptions;

namespace {

/// wxWidgets' own list leaves texts with a colour of their own in that colour when they are selected. Without rows, it
/// crashes when keys lead to one.
class VariableList : public wxSimpleHtmlListBox
{
public:
    explicit VariableList(wxWindow* parent) : wxSimpleHtmlListBox(parent, wxID_ANY)
    {
        Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
            event.Skip(GetItemCount() > 0 || !event.IsKeyInCategory(WXK_CATEGORY_NAVIGATION));
        });
    }

protected:
    wxColour GetSelectedTextColour(const wxColour&) const override
    {
        return wxSystemSettings::GetColour(wxSYS_COLOUR_HIGHLIGHTTEXT);
    }
    wxColour GetSelectedTextBgColour(const wxColour&) const override
    {
        return wxSystemSettings::GetColour(wxSYS_COLOUR_HIGHLIGHT);
    }
};

/// Long texts end early: the list scrolls by whole rows, and needs seconds to lay out a megabyte.
wxString ToHtml(const std::string& text)
{
    constexpr std::size_t kLongest = 500;
    return wxString::FromUTF8(HtmlEscape(ShortText(wxString::FromUTF8(text), kLongest).utf8_string()));
}

wxString DescribeTitle(const VariableGroup& group)
{
    wxString html = "<b>" + ToHtml(group.title) + "</b>";
    if (!group.subtitle.empty())
        html += " <font size=\"2\" color=\"#888888\">" + ToHtml(group.subtitle) + "</font>";
    return html;
}

std::string LabelOf(const VarMeta& meta)
{
    const std::string& name = meta.IsNamed() ? meta.name : meta.variable;
    return meta.chunkName.empty() ? name : name + " - " + meta.chunkName;
}

wxString DescribeVariable(const VarMeta& meta)
{
    const wxString html = ToHtml(LabelOf(meta));
    return meta.description.empty() ? html : html + "<br><font size=\"2\">" + ToHtml(meta.description) + "</font>";
}

} // namespace

VariablesPanel::VariablesPanel(wxWindow* parent, IAppFrame& frame)
    : ScriptPane(parent, frame), m_list(new VariableList(this))
{
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(m_list, 1, wxEXPAND);
    SetSizer(sizer);

    m_list->Bind(wxEVT_LISTBOX_DCLICK, [this](wxCommandEvent& event) { OnItemActivated(event.GetInt()); });
    m_list->Bind(wxEVT_LISTBOX, [this](wxCommandEvent& event) { TellScreenReader(event.GetInt()); });
    m_list->Bind(wxEVT_KEY_DOWN, &VariablesPanel::OnKeyDown, this);
    m_list->Bind(wxEVT_RIGHT_UP, [this](wxMouseEvent& event) {
        ShowPanelContextMenu(m_list->VirtualHitTest(event.GetY()), event.GetPosition());
    });
    m_list->Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent& event) {
        if (event.GetPosition() != wxDefaultPosition)
            return; // The click has been handled already.
        const int row = m_list->GetSelection();
        const wxRect place = row < 0 ? wxRect() : m_list->GetItemRect(static_cast<std::size_t>(row));
        ShowPanelContextMenu(row, wxPoint(place.x, place.y + place.height));
    });
    ApplyTheme(ThemeColors::Get());
}

void VariablesPanel::OnShown(bool isShown)
{
    if (isShown)
        RefreshTree();
}

void VariablesPanel::OnEditorChanged()
{
    // Another script's list begins at its top.
    m_groups.clear();
    RebuildList();
    OnTextChanged();
}

void VariablesPanel::OnTextChanged()
{
    if (GetAppFrame().IsPaneShown(*this))
        RefreshTree();
}

void VariablesPanel::RefreshTree()
{
    std::vector<VariableGroup> groups;
    m_legacyDefinitionCount = 0;
    if (const CaosEditorPanel* editor = GetEditor()) {
        const std::string text = editor->GetTextBytes();
        groups = GroupVariables(text, GetAppFrame().GetSyntax(), GetAppFrame().GetClassifierNames());
        m_legacyDefinitionCount = FindConvertibleDefinitions(text, NamedKeywords()).size();
    }
    if (groups == m_groups)
        return;
    m_groups = std::move(groups);
    RebuildList();
}

void VariablesPanel::RebuildList()
{
    const std::string selected = GetRow(m_list->GetSelection()).key;
    const auto firstVisible = static_cast<int>(m_list->GetVisibleRowsBegin());
    const std::string firstVisibleKey = GetRow(firstVisible).key;

    const wxWindowUpdateLocker noUpdates(m_list);
    m_list->Clear();
    m_list->Append(BuildRows());
    m_list->SetSelection(FindRow(selected));
    const int top = FindRow(firstVisibleKey);
    m_list->ScrollToRow(static_cast<std::size_t>(top < 0 ? firstVisible : top));
}

wxArrayString VariablesPanel::BuildRows()
{
    wxArrayString items;
    m_rows.clear();
    // The list has no colour for its texts.
    const wxString start = "<font color=\"" + m_list->GetForegroundColour().GetAsString(wxC2S_HTML_SYNTAX) + "\">";
    const auto addRow = [&](const wxString& html, Row row) {
        items.push_back(start + html + "</font>");
        m_rows.push_back(std::move(row));
    };
    for (const VariableGroup& group : m_groups) {
        const wxString gap = m_rows.empty() ? "" : "<font size=\"1\">&nbsp;</font><br>";
        addRow(gap + DescribeTitle(group), {group.title + ' ' + group.subtitle, nullptr});
        for (const VariableEntry& entry : group.variables)
            addRow(DescribeVariable(entry.meta), {entry.meta.key, &entry});
    }
    return items;
}

VariablesPanel::Row VariablesPanel::GetRow(int index) const
{
    return index >= 0 && index < static_cast<int>(m_rows.size()) ? m_rows[static_cast<std::size_t>(index)] : Row();
}

int VariablesPanel::FindRow(const std::string& key) const
{
    const auto found = std::ranges::find(m_rows, key, &Row::key);
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

Keywords VariablesPanel::NamedKeywords() const
{
    return VariableDescriptions::NamedKeywords(GetAppFrame().GetSyntax());
}

void VariablesPanel::TellScreenReader(int row)
{
    const VariableEntry* entry = GetRow(row).entry;
    const std::string text = entry ? LabelOf(entry->meta) + ". " + entry->meta.description : GetRow(row).key;
    SetAccessibleDescription(*m_list, wxString::FromUTF8(text));
}

void VariablesPanel::OnItemActivated(int row)
{
    const VariableEntry* entry = GetRow(row).entry;
    if (entry)
        GoToLine(entry->firstUseLine >= 0 ? entry->firstUseLine : entry->meta.line);
}

void VariablesPanel::OnKeyDown(wxKeyEvent& event)
{
    if (event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER)
        OnItemActivated(m_list->GetSelection());
    else
        event.Skip();
}

void VariablesPanel::ShowPanelContextMenu(int row, const wxPoint& point)
{
    if (!GetEditor())
        return;
    enum
    {
        GoToUse = wxID_HIGHEST + 1,
        GoToMetadata,
        Edit,
        Convert,
    };
    wxMenu menu;
    VariableEntry entry; // The list may be filled anew while the menu is open.
    if (const VariableEntry* found = GetRow(row).entry) {
        entry = *found;
        m_list->SetSelection(row);
        if (entry.firstUseLine >= 0)
            menu.Append(GoToUse, wxString::Format("Go to First Use (Line %d)", entry.firstUseLine + 1));
        if (entry.meta.line >= 0)
            menu.Append(GoToMetadata, wxString::Format("Go to Metadata (Line %d)", entry.meta.line + 1));
        menu.AppendSeparator();
        menu.Append(Edit, entry.meta.IsNamed() ? "Edit Description..." : "Edit Name && Description...");
    }
    if (m_legacyDefinitionCount > 0) {
        if (menu.GetMenuItemCount() > 0)
            menu.AppendSeparator();
        menu.Append(Convert, wxString::Format("Convert %zu Comment%s to Metadata...", m_legacyDefinitionCount,
                                              m_legacyDefinitionCount == 1 ? "" : "s"));
    }
    if (menu.GetMenuItemCount() == 0)
        return;

    const int chosen = m_list->GetPopupMenuSelectionFromUser(menu, point);
    if (chosen == GoToUse)
        GoToLine(entry.firstUseLine);
    else if (chosen == GoToMetadata)
        GoToLine(entry.meta.line);
    else if (chosen == Edit)
        EditEntry(entry.meta);
    else if (chosen == Convert)
        ImportLegacyComments();
}

void VariablesPanel::EditIndexedVariable(std::string_view word, int line)
{
    if (!GetEditor())
        return;
    RefreshTree();
    const std::optional<VarMeta> meta = DescribeWord(word, line, ParseScriptSpans(GetEditor()->GetTextBytes()));
    if (!meta)
        return;
    const VariableEntry* known = GetRow(FindRow(meta->key)).entry;
    EditEntry(known ? known->meta : *meta);
}

void VariablesPanel::EditEntry(VarMeta meta)
{
    const VarMeta before = meta;
    if (meta.IsNamed()) {
        wxTextEntryDialog dialog(GetAppFrame().GetFrame(), "Description for " + wxString::FromUTF8(meta.name) + ":",
                                 "Edit Variable Description", wxString::FromUTF8(meta.description));
        if (!Ask(dialog))
            return;
        meta.description = Trim(dialog.GetValue().utf8_string());
    } else {
        EditVariableDialog dialog(GetAppFrame().GetFrame(), meta);
        if (!Ask(dialog))
            return;
        meta.chunkName = dialog.GetChunkName();
        meta.description = dialog.GetDescription();
    }
    if (meta == before)
        return;
    if (const auto edit = PlaceVarMeta(GetEditor()->GetTextBytes(), meta, NamedKeywords()))
        ChangeScript({*edit});
}

void VariablesPanel::ImportLegacyComments()
{
    if (!GetEditor())
        return;
    const Keywords keywords = NamedKeywords();
    const std::vector<Definition> definitions = FindConvertibleDefinitions(GetEditor()->GetTextBytes(), keywords);
    if (definitions.empty()) {
        wxMessageBox("No \"* ov00: ...\" variable comments were found in this script.", "Convert Comments",
                     wxOK | wxICON_INFORMATION, GetAppFrame().GetFrame());
        return;
    }
    ConvertCommentsDialog dialog(GetAppFrame().GetFrame(), definitions);
    if (!Ask(dialog))
        return;
    // The text may have changed while the dialog was open.
    const std::vector<TextReplacement> edits =
        ConvertDefinitions(GetEditor()->GetTextBytes(), dialog.GetChosen(), dialog.AreNames(), keywords);
    if (!edits.empty())
        ChangeScript(edits);
}

void VariablesPanel::ApplyTheme(const ThemeColors& colours)
{
    const PanelColours panel(colours);
    SetBackgroundColour(panel.background);
    m_list->SetBackgroundColour(panel.background);
    m_list->SetForegroundColour(panel.text);
    RebuildList();
    Refresh();
}

VariablesPanel* GetVariablesPanel(IAppFrame& frame)
{
    return GetPane<VariablesPanel>(frame);
}

void RefreshVariables(IAppFrame& frame)
{
    if (IsPaneShown<VariablesPanel>(frame))
        GetVariablesPanel(frame)->RefreshTree();
}
