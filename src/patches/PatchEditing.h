#pragma once

#include "ui/DocumentKind.h"
#include "ui/WindowParts.h"

#include <memory>

class SaveAsPatch;

/// The files that change Creatures 1 and 2 worlds.
extern const DocumentKind kPatchDocuments;

/// Opening patches, and making them out of changed scripts.
class PatchEditing : public Capability
{
public:
    explicit PatchEditing(IAppFrame& frame);
    ~PatchEditing() override;

private:
    std::unique_ptr<SaveAsPatch> m_saveAsPatch;
};
