#pragma once

#include "formats/AgentDocument.h"

#include <wx/string.h>

#include <functional>
#include <string>
#include <vector>

class wxCheckBox;
class wxComboBox;
class wxSpinCtrl;
class wxTextCtrl;
class wxTextEntry;
class wxWindow;

/// The input fields of a page, each bound to its place in a document: a field shows what stands there, and what its
/// user types goes there at once.
class DocumentFields
{
public:
    /// Finds a field's place. Null while the document doesn't have it.
    template<typename Value>
    using Place = std::function<Value*()>;

    /// `edited` is called after each change to the document.
    explicit DocumentFields(std::function<void()> edited) : m_edited(std::move(edited)) {}

    /// \name Binding. The place may be another one, or gone, each time that it is asked for.
    /// @{

    /// A text that the games can store.
    void Bind(wxTextCtrl& field, const Place<std::string>& text);
    void Bind(wxComboBox& field, const Place<std::string>& text);
    void Bind(wxCheckBox& field, const Place<bool>& flag);
    /// 1 when it is ticked.
    void Bind(wxCheckBox& field, const Place<std::uint16_t>& flag);
    /// A stored number beyond the field's range stays until the user changes it.
    void Bind(wxSpinCtrl& field, const Place<std::uint8_t>& number);
    void Bind(wxSpinCtrl& field, const Place<std::uint16_t>& number);
    void Bind(wxSpinCtrl& field, const Place<std::uint32_t>& number);
    /// A number that may be left out, with the box that says whether it is there.
    void Bind(wxCheckBox& box, wxSpinCtrl& field, const Place<OptionalNumber>& number);
    /// @}

    /// Shows what the document has. Nothing counts as edited by this.
    void Fill();
    /// Fills controls of the same page that send events while they are filled.
    void FillQuietly(const std::function<void()>& fill);

private:
    void BindText(wxWindow& window, wxTextEntry& field, const Place<std::string>& text);
    template<typename Flag>
    void BindFlag(wxCheckBox& field, const Place<Flag>& flag);
    template<typename Number>
    void BindNumber(wxSpinCtrl& field, const Place<Number>& number);
    template<typename Value, typename Read>
    void Take(const Place<Value>& place, const Read& read);

    const std::function<void()> m_edited;
    std::vector<std::function<void()>> m_fills;
    bool m_isFilling = false;
};
