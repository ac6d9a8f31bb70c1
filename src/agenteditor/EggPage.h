#pragma once

#include "agenteditor/AgentBlockPage.h"
#include "agenteditor/BundledFiles.h"

#include <span>
#include <utility>
#include <vector>

class FieldGrid;
class wxComboBox;

/// The properties of eggs.
class EggPage : public AgentBlockPage
{
public:
    EggPage(wxWindow* parent, AgentPageHost& host);

    void ShowItem(const AgentItem& item) override;

private:
    struct FileField;

    void AddFiles(FieldGrid& grid, std::span<const FileField> fields);
    DocumentFields::Place<std::string> InEggs(std::string AgentEggTags::*member) const;

    /// The fields with the files that can be chosen there.
    std::vector<std::pair<wxComboBox*, wxArrayString BundledFiles::*>> m_files;
};
