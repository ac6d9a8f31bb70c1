#pragma once

#include "cobeditor/CobPage.h"
#include "ui/DocumentFields.h"

class wxCheckBox;
class wxButton;
class wxStaticText;

/// The properties of an agent.
class CobAgentPage : public CobPage
{
public:
    CobAgentPage(wxWindow* parent, CobPageHost& host);

    void ShowItem(const CobItem& item) override;

private:
    void AddProperties();
    void AddExpiration();
    void AddLastInjection();

    CobAgent* GetAgent() const;
    /// Where a member of the agent lies.
    template<typename Value>
    DocumentFields::Place<Value> InAgent(Value CobAgent::*member) const;

    void EnableDate();
    void TakeExpiration();
    void ForgetInjection();
    void OnAgentFieldChanged();

    CobItem m_item;
    DocumentFields m_fields;
    wxCheckBox* m_sprinkle = nullptr;
    wxSpinCtrl* m_reuseInterval = nullptr;
    wxCheckBox* m_expires = nullptr;
    wxSpinCtrl* m_day = nullptr;
    wxSpinCtrl* m_month = nullptr;
    wxSpinCtrl* m_year = nullptr;
    wxStaticText* m_lastInjection = nullptr;
    wxButton* m_forget = nullptr;
};
