#pragma once

#include "cobeditor/CobPage.h"

class TextView;
class wxButton;
class WrappedLabel;

/// A script to read. It is edited in a tab of its own.
class ScriptInfoPage : public CobPage
{
public:
    ScriptInfoPage(wxWindow* parent, CobPageHost& host);

    void ShowItem(const CobItem& item) override;

private:
    CobItem m_item;
    WrappedLabel* m_name;
    wxButton* m_open;
    TextView* m_text;
};
