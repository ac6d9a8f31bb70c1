#include "cobeditor/AuthorPage.h"

#include "toolkit/FieldGrid.h"
#include "toolkit/PageParts.h"

#include <wx/checkbox.h>
#include <wx/spinctrl.h>
#include <wx/statbox.h>
#include <wx/textctrl.h>

AuthorPage::AuthorPage(wxWindow* parent, CobPageHost& host)
    : CobPage(parent, host), m_fields([this] {
          EnableFields();
          m_host.OnEdited();
      })
{
    SetSizer(new wxBoxSizer(wxVERTICAL));
    wxStaticBoxSizer& frame = AddFrame(*this, "Author Information (Creatures 2)", 1);
    auto* included = new wxCheckBox(frame.GetStaticBox(), wxID_ANY, "Include author info block");
    frame.Add(included, wxSizerFlags().Border(wxALL, FromDIP(4)));
    m_fields.Bind(*included, InAuthor(&CobAuthor::present));

    FieldGrid& grid = FieldGrid::AddTo(frame);
    const auto bind = [this](auto& field, auto member) {
        m_fields.Bind(field, InAuthor(member));
        m_details.push_back(&field);
    };
    bind(grid.AddText("Name:"), &CobAuthor::name);
    bind(grid.AddText("Email:"), &CobAuthor::email);
    bind(grid.AddText("URL:"), &CobAuthor::webUrl);
    bind(grid.AddLongText("Comments:"), &CobAuthor::comments);
    bind(grid.AddNumber("Month:", 0, 12), &CobAuthor::month);
    bind(grid.AddNumber("Day:", 0, 31), &CobAuthor::day);
    bind(grid.AddNumber("Year:", 0, 9999), &CobAuthor::year);
    bind(grid.AddNumber("Version:", 0, 255), &CobAuthor::version);
    bind(grid.AddNumber("Revision:", 0, 255), &CobAuthor::revision);
}

template<typename Value>
DocumentFields::Place<Value> AuthorPage::InAuthor(Value CobAuthor::*member) const
{
    return [this, member] { return &(m_host.GetDocument().author.*member); };
}

void AuthorPage::ShowItem(const CobItem&)
{
    m_fields.Fill();
    EnableFields();
}

void AuthorPage::EnableFields()
{
    for (wxWindow* field : m_details)
        field->Enable(m_host.GetDocument().author.present);
}
