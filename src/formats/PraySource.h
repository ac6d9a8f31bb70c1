#pragma once

#include "formats/AgentDocument.h"
#include "formats/PrayTagBlock.h"

/// The agents of a document as text that can be edited: for each its kind, its name and all its tags. Everything here
/// is game text.
namespace PraySource {

struct Group
{
    std::string type;
    std::string name;
    PrayFormat::PrayTagBlock tags;
};

struct Document
{
    std::string language = "en-GB";
    std::vector<Group> groups;
};

/// Reads the text up to the first fault, which `error` names with its line. Inline chunks are skipped; `sawInline`
/// tells whether there were any.
bool Parse(const std::string& text, Document& document, wxString& error, bool* sawInline = nullptr);

/// The text of a document. Parsing it gives the same groups again.
std::string Emit(const Document& document);

} // namespace PraySource

/// The agents of the document with the tags that saving them would write.
PraySource::Document DocToPraySource(const AgentDocument& document);

/// Makes the document's agents what the text says. Agents that it leaves as they are keep their bytes. False, with an
/// error to show, when the text isn't of agents that can be saved; the document then stays as it was.
bool ApplyPraySource(const PraySource::Document& source, AgentDocument& document, wxString& error);
