#pragma once

#include "patches/core/WorldPatch.h"

#include <wx/string.h>

#include <functional>
#include <string>
#include <vector>

class wxCheckBox;
class wxTextCtrl;
class wxWindow;

/// The fields for what a patch says about itself.
class PatchHeader
{
public:
    /// Adds them to the page's sizer. `edited` is called after each change by the user.
    PatchHeader(wxWindow& page, std::function<void()> edited);

    void Show(const WorldPatch::Metadata& header);

    /// The header as the user wants it. What the user didn't touch is as it was shown.
    const WorldPatch::Metadata& Get() const { return m_header; }
    /// What the fields hold and the games can't store. As long as there is any, the header isn't complete.
    std::vector<wxString> GetProblems() const;

    void Focus();

private:
    struct TextField
    {
        const char* name;
        wxTextCtrl* control = nullptr;
        std::vector<wxString> problems = {};
    };

    void Bind(TextField& field, const std::function<void(std::vector<std::string>)>& take);
    void Edit(const std::function<void()>& take);

    const std::function<void()> m_edited;
    TextField m_titleField{"Title"};
    TextField m_descriptionField{"Description"};
    TextField m_requiresField{"Requires"};
    wxCheckBox* m_defaultOnBox = nullptr;
    WorldPatch::Metadata m_header;
    bool m_isPopulating = false;
};
