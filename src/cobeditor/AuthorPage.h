#pragma once

#include "cobeditor/CobPage.h"
#include "ui/DocumentFields.h"

/// Who wrote a Creatures 2 file.
class AuthorPage : public CobPage
{
public:
    AuthorPage(wxWindow* parent, CobPageHost& host);

    void ShowItem(const CobItem& item) override;

private:
    template<typename Value>
    DocumentFields::Place<Value> InAuthor(Value CobAuthor::*member) const;
    void EnableFields();

    DocumentFields m_fields;
    std::vector<wxWindow*> m_details; ///< of no use when the file has no author
};
