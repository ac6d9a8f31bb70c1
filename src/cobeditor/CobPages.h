#pragma once

#include "cobeditor/CobItem.h"

#include <wx/simplebook.h>

class CobPage;
class CobPageHost;
struct ThemeColors;

/// The right side of an object editor: the page of the item that is selected in its tree.
class CobPages : public wxSimplebook
{
public:
    CobPages(wxWindow* parent, CobPageHost& host);

    void Show(const CobItem& item);
    using wxSimplebook::Show;

    /// Shows the current item again, as it may have changed.
    void Refresh();

    /// Also needed when the editors get another font.
    void ApplyTheme(const ThemeColors& colours);

private:
    template<typename Page>
    CobPage* Add();
    /// The page for an item; null when the item has none, or the document doesn't have the item.
    CobPage* ChoosePage(const CobItem& item) const;

    CobPageHost& m_host;
    CobItem m_item;

    CobPage* m_agent;
    CobPage* m_author;
    CobPage* m_picture;
    CobPage* m_requiredFiles;
    CobPage* m_embeddedFiles;
    CobPage* m_script;
    CobPage* m_file;
};
