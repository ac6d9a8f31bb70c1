#include "agenteditor/EggPage.h"

#include "formats/AgentTables.h"
#include "toolkit/FieldGrid.h"

#include <wx/combobox.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>

struct EggPage::FileField
{
    const char* label;
    const char* toolTip;
    std::string AgentEggTags::*text;
    wxArrayString BundledFiles::*choices;
};

EggPage::EggPage(wxWindow* parent, AgentPageHost& host) : AgentBlockPage(parent, host)
{
    FieldGrid& identity = FieldGrid::AddTo(*this, "Chunk Identity");
    wxTextCtrl& name = identity.AddText("Chunk Name:");
    name.SetToolTip("The name the egg layer shows when this egg type is selected.");
    m_fields.Bind(name, InBlock(&AgentBlock::name));
    identity.AddField("Block Type:",
                      *new wxStaticText(identity.GetParent(), wxID_ANY, AgentKindLabel(AgentBlockKind::Eggs)));

    static constexpr FileField kGenetics[] = {
        {"Genetics File:",
         "The genome each egg gets (without the .gen extension). * and ? pick a random matching genome, e.g. "
         "\"norn.bengal*\". When empty, the egg layer uses \"n*\".",
         &AgentEggTags::geneticsFile, &BundledFiles::genomes},
        {"Mother Genetics File:",
         "Docking Station only. If no father is given, this replaces the Genetics File. If a father is present, the "
         "egg will cross the two genomes.",
         &AgentEggTags::motherGeneticsFile, &BundledFiles::genomes},
        {"Father Genetics File:",
         "In Docking Station, set both parent files to cross the father's genome with the mother's.",
         &AgentEggTags::fatherGeneticsFile, &BundledFiles::genomes},
    };
    AddFiles(FieldGrid::AddTo(*this, "Genetics"), kGenetics);

    static constexpr FileField kDisplay[] = {
        {"Male Glyph File:",
         "Sprite file for the male picture. If the game doesn't have it yet, the egg layer installs it from the "
         "bundled FILE chunk of that name.",
         &AgentEggTags::glyphFile, &BundledFiles::sprites},
        {"Male Gallery:", "Gallery shown while Male is selected.", &AgentEggTags::galleryMale,
         &BundledFiles::galleries},
        {"Female Glyph File:",
         "Sprite file for the female picture. If the game doesn't have it yet, the egg layer installs it from the "
         "bundled FILE chunk of that name.",
         &AgentEggTags::glyphFile2, &BundledFiles::sprites},
        {"Female Gallery:", "Gallery shown while Female is selected.", &AgentEggTags::galleryFemale,
         &BundledFiles::galleries},
    };
    FieldGrid& display = FieldGrid::AddTo(*this, "Egg Layer Display");
    AddFiles(display, kDisplay);
    wxTextCtrl& animation = display.AddText("Animation String:");
    animation.SetToolTip("Frames of the gallery to show. This uses the same syntax as ANMS. If left empty, the egg "
                         "layer will show frame 0.");
    m_fields.Bind(animation, InEggs(&AgentEggTags::animationString));
}

void EggPage::AddFiles(FieldGrid& grid, std::span<const FileField> fields)
{
    for (const FileField& field : fields) {
        wxComboBox& control = grid.AddChoosableText(field.label, field.toolTip);
        m_fields.Bind(control, InEggs(field.text));
        m_files.emplace_back(&control, field.choices);
    }
}

DocumentFields::Place<std::string> EggPage::InEggs(std::string AgentEggTags::*member) const
{
    return [this, member] {
        AgentBlock* block = GetBlock();
        return block ? &(block->eggs.*member) : nullptr;
    };
}

void EggPage::ShowItem(const AgentItem& item)
{
    AgentBlockPage::ShowItem(item);
    const BundledFiles bundled(m_host.GetDocument());
    m_fields.FillQuietly([&] {
        for (const auto& [field, choices] : m_files)
            SetChoices(*field, bundled.*choices);
    });
}
