#include "patches/PatchHeader.h"

#include "core/GameText.h"
#include "toolkit/FieldGrid.h"
#include "toolkit/WrappingText.h"
#include "ui/GameTextField.h"

#include <wx/checkbox.h>

namespace {

wxTextCtrl* AddLines(FieldGrid& grid, const wxString& label, int lines, const wxString& hint)
{
    auto* field = new WrappingText(grid.GetParent());
    grid.AddField(label, *field);
    field->SetMinSize(wxSize(field->GetMinSize().x, (lines + 1) * field->GetCharHeight()));
    field->SetHint(hint);
    return field;
}

std::string Join(const std::vector<std::string>& lines)
{
    std::string text;
    for (const std::string& line : lines)
        text += (text.empty() ? "" : "\n") + line;
    return text;
}

/// The lines of a field that the games can store and that aren't empty.
std::vector<std::string> ReadLines(const wxString& text, const char* field, std::vector<wxString>& problems)
{
    std::vector<std::string> lines;
    problems.clear();
    for (const wxString& line : wxSplit(text, '\n', '\0')) {
        std::string bytes;
        wxString unmappable;
        if (!EncodeGameText(line, bytes, &unmappable))
            problems.push_back(wxString(field) + ": " + UnmappableGameTextMessage(unmappable));
        else if (!bytes.empty())
            lines.push_back(bytes);
    }
    return lines;
}

} // namespace

PatchHeader::PatchHeader(wxWindow& page, std::function<void()> edited) : m_edited(std::move(edited))
{
    FieldGrid& grid = FieldGrid::AddTo(page);
    m_titleField.control = &grid.AddText("Title:");
    m_titleField.control->SetHint("Shown in the launcher's patch list instead of the file name");
    m_descriptionField.control = AddLines(grid, "Description:", 3, "One paragraph per line");
    m_requiresField.control = AddLines(grid, "Requires:", 2, "List the patch files this patch requires, one per line.");
    m_defaultOnBox = new wxCheckBox(grid.GetParent(), wxID_ANY, "Enabled by default in new worlds");
    grid.AddStretchSpacer();
    grid.Add(m_defaultOnBox);

    Bind(m_titleField, [this](const std::vector<std::string>& lines) { m_header.title = Join(lines); });
    Bind(m_descriptionField, [this](std::vector<std::string> lines) { m_header.description = std::move(lines); });
    Bind(m_requiresField, [this](std::vector<std::string> lines) { m_header.required = std::move(lines); });
    m_defaultOnBox->Bind(
        wxEVT_CHECKBOX, [this](wxCommandEvent&) { Edit([this] { m_header.defaultOn = m_defaultOnBox->GetValue(); }); });
}

void PatchHeader::Bind(TextField& field, const std::function<void(std::vector<std::string>)>& take)
{
    field.control->Bind(wxEVT_TEXT, [this, &field, take](wxCommandEvent&) {
        Edit([&] { take(ReadLines(field.control->GetValue(), field.name, field.problems)); });
    });
}

void PatchHeader::Edit(const std::function<void()>& take)
{
    if (m_isPopulating)
        return;
    take();
    m_edited();
}

void PatchHeader::Show(const WorldPatch::Metadata& header)
{
    m_header = header;
    for (TextField* field : {&m_titleField, &m_descriptionField, &m_requiresField})
        field->problems.clear();
    m_isPopulating = true;
    ShowGameText(*m_titleField.control, header.title);
    ShowGameText(*m_descriptionField.control, Join(header.description));
    ShowGameText(*m_requiresField.control, Join(header.required));
    m_defaultOnBox->SetValue(header.defaultOn);
    m_isPopulating = false;
}

std::vector<wxString> PatchHeader::GetProblems() const
{
    std::vector<wxString> problems;
    for (const TextField* field : {&m_titleField, &m_descriptionField, &m_requiresField})
        problems.insert(problems.end(), field->problems.begin(), field->problems.end());
    return problems;
}

void PatchHeader::Focus()
{
    m_titleField.control->SetFocus();
}
