#include "ui/DocumentFields.h"

#include "toolkit/FieldGrid.h"
#include "ui/GameTextField.h"
#include "ui/TextFields.h"

#include <wx/checkbox.h>
#include <wx/combobox.h>
#include <wx/spinctrl.h>
#include <wx/textctrl.h>

#include <algorithm>
#include <utility>

namespace {

/// The place of a member of something that may be gone.
template<typename Whole, typename Part>
DocumentFields::Place<Part> PartOf(const DocumentFields::Place<Whole>& place, Part Whole::*part)
{
    return [place, part]() -> Part* {
        Whole* whole = place();
        return whole ? &(whole->*part) : nullptr;
    };
}

} // namespace

/// Takes an edit into its place.
template<typename Value, typename Read>
void DocumentFields::Take(const Place<Value>& place, const Read& read)
{
    Value* stored = m_isFilling ? nullptr : place();
    if (!stored)
        return;
    Value value = *stored;
    if (!read(value) || value == *stored)
        return;
    *stored = std::move(value);
    m_edited();
}

void DocumentFields::BindText(wxWindow& window, wxTextEntry& field, const Place<std::string>& text)
{
    window.Bind(wxEVT_TEXT, [this, &window, &field, text](wxCommandEvent&) {
        Take(text, [&](std::string& bytes) { return TakeGameTextField(field, bytes, wxGetTopLevelParent(&window)); });
    });
    m_fills.push_back([&field, text] {
        if (const std::string* bytes = text())
            ShowGameText(field, *bytes);
    });
}

void DocumentFields::Bind(wxTextCtrl& field, const Place<std::string>& text)
{
    BindText(field, field, text);
}

void DocumentFields::Bind(wxComboBox& field, const Place<std::string>& text)
{
    BindText(field, field, text);
}

template<typename Flag>
void DocumentFields::BindFlag(wxCheckBox& field, const Place<Flag>& flag)
{
    field.Bind(wxEVT_CHECKBOX, [this, &field, flag](wxCommandEvent& event) {
        event.Skip();
        Take(flag, [&](Flag& value) {
            value = field.GetValue();
            return true;
        });
    });
    m_fills.push_back([&field, flag] {
        if (const Flag* value = flag())
            field.SetValue(*value != 0);
    });
}

void DocumentFields::Bind(wxCheckBox& field, const Place<bool>& flag)
{
    BindFlag(field, flag);
}

void DocumentFields::Bind(wxCheckBox& field, const Place<std::uint16_t>& flag)
{
    BindFlag(field, flag);
}

template<typename Number>
void DocumentFields::BindNumber(wxSpinCtrl& field, const Place<Number>& number)
{
    const auto take = [this, &field, number](wxCommandEvent&) {
        Take(number, [&](Number& value) {
            const std::optional<int> typed = GetTypedNumber(field);
            value = static_cast<Number>(typed.value_or(0));
            return typed.has_value();
        });
    };
    field.Bind(wxEVT_TEXT, take);
    field.Bind(wxEVT_SPINCTRL, take);
    m_fills.push_back([&field, number] {
        if (const Number* value = number())
            field.SetValue(static_cast<int>(std::min<std::uint32_t>(*value, static_cast<unsigned>(field.GetMax()))));
    });
}

void DocumentFields::Bind(wxSpinCtrl& field, const Place<std::uint8_t>& number)
{
    BindNumber(field, number);
}

void DocumentFields::Bind(wxSpinCtrl& field, const Place<std::uint16_t>& number)
{
    BindNumber(field, number);
}

void DocumentFields::Bind(wxSpinCtrl& field, const Place<std::uint32_t>& number)
{
    BindNumber(field, number);
}

void DocumentFields::Bind(wxCheckBox& box, wxSpinCtrl& field, const Place<OptionalNumber>& number)
{
    Bind(box, PartOf(number, &OptionalNumber::present));
    Bind(field, PartOf(number, &OptionalNumber::value));
    box.Bind(wxEVT_CHECKBOX, [&box, &field](wxCommandEvent& event) {
        event.Skip();
        field.Enable(box.GetValue());
    });
    m_fills.push_back([&box, &field] { field.Enable(box.GetValue()); });
}

void DocumentFields::Fill()
{
    FillQuietly([this] {
        for (const auto& fill : m_fills)
            fill();
    });
    ForgetFieldChanges();
}

void DocumentFields::FillQuietly(const std::function<void()>& fill)
{
    const bool wasFilling = std::exchange(m_isFilling, true);
    fill();
    m_isFilling = wasFilling;
}
