#pragma once

#include "cobeditor/CobItem.h"

#include <wx/string.h>

#include <optional>

class CobEditorPanel;

/// What the menus and buttons of an object editor do to which items its document has. Those of menus leave the user
/// with what they have made, or with what stands in the place of what they have removed.
class CobCommands
{
public:
    static constexpr char kRemoverFilters[] = "RCB Files (*.rcb)|*.rcb|COB Files (*.cob)|*.cob|All Files (*.*)|*.*";

    explicit CobCommands(CobEditorPanel& editor) : m_editor(editor) {}

    void AddAgent();
    void AddScript(int agent, CobScriptKind kind);
    /// Asks for the name of a file that an agent needs. The selection stays.
    std::optional<int> AddRequiredFile(int agent);
    /// Asks for a file on disk.
    void AddEmbeddedFile();
    void EmbedFile(const wxString& path);

    bool CanRemove(const CobItem& item) const;
    void RemoveSelected();
    /// Removes an item, and closes its tabs. Removes nothing when the user wants to keep one.
    void Remove(const CobItem& item);
    /// Removes a file. The selection stays if it isn't that.
    void RemoveFile(const CobItem& file);

    // A remover is a Creatures 1 file whose agent removes another one when it is installed.

    /// Asks where to save the remove script of the first agent as a remover.
    void ExportRemover();
    /// Asks for a remover whose script replaces that of the first agent.
    void ImportRemover();
    /// False, with what to tell the user, when that can't be done.
    bool ExportRemoverTo(const wxString& path, wxString& error);
    bool ImportRemoverFrom(const wxString& path, wxString& error);

private:
    /// Asks before content goes, as nothing brings it back. An empty script and the name of a file go unasked.
    bool MayRemove(const CobItem& item) const;
    /// Removes an item from the document without showing that. False when it stays.
    bool TakeOut(const CobItem& item);
    /// To be called when the document has changed. Selects an item.
    void Finish(const CobItem& selection);
    CobItem GetSelection() const;
    void Complain(const wxString& text, const wxString& title) const;

    CobEditorPanel& m_editor;
};
