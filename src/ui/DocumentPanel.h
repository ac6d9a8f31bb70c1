#pragma once

#include "core/AutoRecovery.h"

#include <wx/panel.h>

#include <optional>
#include <vector>

struct ThemeColors;

/// An open document of any kind, as the window that hosts it sees it.
class DocumentPanel : public wxPanel
{
public:
    using wxPanel::wxPanel;

    /// What its tab shows.
    virtual wxString GetCaption() const = 0;

    /// What the window list shows, unsaved changes marked.
    virtual wxString GetWindowTitle() const { return GetCaption(); }

    /// Whether the menu of a tab lists it under "All Tabs".
    virtual bool IsInTabMenu() const { return false; }

    /// The file that it is saved to; empty when there is none.
    virtual wxString GetFilePath() const = 0;

    /// Where its content came from, for the status bar.
    virtual wxString GetStatusSource() const { return GetFilePath(); }

    /// Whether the content can be read again from where it came from, and what to call that place.
    virtual bool CanReload() const { return !GetFilePath().empty(); }
    virtual wxString GetReloadSource() const { return GetFilePath(); }

    /// Reads the content again from there. False, with an error to show, when that fails; then nothing has changed.
    virtual bool Reload(wxString& error) = 0;

    /// The files that the content came from, to be watched for changes by other programs. Some may be empty.
    virtual std::vector<wxString> GetSourceFiles() const { return {GetFilePath()}; }

    /// Whether closing the window would lose work of this document that no other document asks about.
    virtual bool NeedsSaving() const = 0;

    /// Whether it has changes that weren't saved. Those of a part of another document count too.
    virtual bool IsModified() const { return NeedsSaving(); }
    virtual void SetModified(bool modified) = 0;

    /// What a recovery copy of the document, as it is now, holds. Nothing when it can't be written, or is of a kind
    /// that isn't kept. Documents that are kept own a `DocumentAutosave`.
    virtual std::optional<AutoRecovery::Content> GetRecoveryContent() { return std::nullopt; }

    /// Asks whether to save unsaved changes. False when the document must stay open: the user cancelled, or saving
    /// failed and was reported.
    virtual bool PromptSaveIfModified() = 0;

    /// Closes the editors that show parts of this document, without asking.
    virtual void CloseDependentEditors() {}

    /// Whether another document shows a part of this one.
    virtual bool IsOwnerOf(const DocumentPanel&) const { return false; }

    /// Brings previews up to date when the document comes to the front.
    virtual void OnActivated() {}

    virtual void ApplyTheme(const ThemeColors& colours) = 0;
};
