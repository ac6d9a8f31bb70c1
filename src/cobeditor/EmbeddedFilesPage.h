#pragma once

#include "cobeditor/CobPage.h"

class wxButton;
class wxListBox;
class WrappedLabel;

/// The files that travel inside an object file.
class EmbeddedFilesPage : public CobPage
{
public:
    EmbeddedFilesPage(wxWindow* parent, CobPageHost& host);

    void ShowItem(const CobItem& item) override;

private:
    /// The file that is selected in the list.
    const CobEmbeddedFile* GetFile() const;
    void ShowFile();
    void OnEmbeddedFileExport();
    void Remove();

    wxListBox* m_files;
    WrappedLabel* m_info;
    wxButton* m_export;
    wxButton* m_remove;
};
