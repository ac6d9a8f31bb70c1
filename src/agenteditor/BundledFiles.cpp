#include "agenteditor/BundledFiles.h"

#include "core/GameText.h"

#include <wx/filename.h>

#include <set>

namespace {

/// Fills a list with names that differ in more than their case.
class NameList
{
public:
    explicit NameList(wxArrayString& names) : m_names(names) {}
    ~NameList() { m_names.Sort(); }

    void Add(const wxString& name)
    {
        if (m_known.insert(name.Lower()).second)
            m_names.Add(name);
    }

private:
    wxArrayString& m_names;
    std::set<wxString> m_known;
};

} // namespace

BundledFiles::BundledFiles(const AgentDocument& document)
{
    NameList spriteList(sprites), galleryList(galleries), genomeList(genomes);
    for (const AgentFileBlock& file : document.files) {
        const wxString name = DecodeGameText(file.name);
        const wxFileName parts(name);
        const wxString extension = parts.GetExt().Lower();
        if (extension == "gen") {
            genomeList.Add(parts.GetName());
        } else if (extension == "c16" || extension == "s16" || extension == "s32") {
            spriteList.Add(name);
            galleryList.Add(parts.GetName());
        }
    }
}
