#pragma once

#include "cobeditor/CobItem.h"
#include "editor/DocumentPage.h"

#include <wx/string.h>

#include <optional>

/// An object editor as its pages see it.
class CobPageHost : public DocumentPageHost<CobDocument, CobItem>
{
public:
    /// The document's file, beside which its required files may lie; empty until it is saved.
    virtual wxString GetFilePath() const = 0;

    /// \name Changes to which files there are. They report what goes wrong themselves.
    /// @{

    /// Asks for the name of a file that an agent needs, and adds it. Returns its position, nothing when the user
    /// cancels. The selection of the tree stays.
    virtual std::optional<int> AddRequiredFile(int agent) = 0;
    /// Asks for a file on disk, puts it into the document, and selects it in the tree.
    virtual void AddEmbeddedFile() = 0;
    /// Removes a required or embedded file. The selection of the tree stays, if it isn't that file.
    virtual void RemoveFile(const CobItem& file) = 0;
    /// @}
};

/// A page of an object editor.
class CobPage : public DocumentPage<CobPageHost>
{
public:
    using DocumentPage::DocumentPage;
};
