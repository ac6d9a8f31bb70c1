#pragma once

#include "agenteditor/AgentBlockPage.h"
#include "formats/PrayTagBlock.h"

class wxSpinCtrl;
class WrappedLabel;
class wxTextCtrl;

/// A number or a text that an agent holds under a name of its author's choice.
class OtherTagPage : public AgentBlockPage
{
public:
    OtherTagPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;
    /// Lets the user go on with the value, as for a tag that has just got its name.
    void FocusValue();

private:
    using IntTag = PrayFormat::PrayTagBlock::IntTag;
    using StringTag = PrayFormat::PrayTagBlock::StringTag;

    /// The tag that is shown, null when it is of the other kind.
    IntTag* GetIntTag() const;
    StringTag* GetStringTag() const;
    std::string* GetTagName() const;
    void OnEdited() override;
    /// What the user should know about the tag's name; empty when it is a good one.
    wxString FindFault() const;

    WrappedLabel* m_otherTagHeader;
    wxTextCtrl* m_otherTagValueCtrl;
    wxSpinCtrl* m_otherTagValueSpin;
    WrappedLabel* m_otherTagWarning;
};
