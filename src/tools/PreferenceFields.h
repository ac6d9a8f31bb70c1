#pragma once

#include "core/Preferences.h"

#include <wx/choice.h>

#include <functional>
#include <utility>
#include <vector>

/// Controls that are each bound to a setting. They show it at first, and change nothing until they are asked to.
class PreferenceFields
{
public:
    explicit PreferenceFields(const Preferences& shown) : m_shown(shown) {}

    /// The settings that the controls show at first.
    const Preferences& GetShown() const { return m_shown; }

    /// Binds a control whose value is that of the setting.
    template<typename Control, typename Value>
    void Bind(Control& control, Value Preferences::*setting)
    {
        control.SetValue(m_shown.*setting);
        OnStore([&control, setting](Preferences& preferences) { preferences.*setting = control.GetValue(); });
    }

    /// The values that a choice offers, with their names.
    template<typename Value>
    using Options = std::vector<std::pair<wxString, Value>>;

    template<typename Value>
    void Bind(wxChoice& choice, Value Preferences::*setting, const Options<Value>& options)
    {
        for (const auto& [name, value] : options) {
            const int index = choice.Append(name);
            if (value == m_shown.*setting)
                choice.SetSelection(index);
        }
        OnStore([&choice, setting, options](Preferences& preferences) {
            const int chosen = choice.GetSelection();
            if (chosen != wxNOT_FOUND)
                preferences.*setting = options[static_cast<std::size_t>(chosen)].second;
        });
    }

    /// Adds what isn't just the value of one control.
    void OnStore(std::function<void(Preferences&)> store) { m_stores.push_back(std::move(store)); }

    /// Writes down what the controls show now.
    void Store(Preferences& preferences) const
    {
        for (const auto& store : m_stores)
            store(preferences);
    }

private:
    const Preferences& m_shown;
    std::vector<std::function<void(Preferences&)>> m_stores;
};
