#include "patches/PatchEditing.h"

#include "editor/ScriptEditors.h"
#include "patches/PatchEditorPanel.h"
#include "patches/SaveAsPatch.h"
#include "ui/CommandIds.h"
#include "ui/IAppFrame.h"

namespace {

constexpr std::string_view kExtensions[] = {"patch"};

} // namespace

const DocumentKind kPatchDocuments = {
    .word = "patch",
    .extensions = kExtensions,
    .make = [](wxWindow* parent, IAppFrame& frame, int number) -> DocumentPanel* {
        return new PatchEditorPanel(parent, frame, number);
    },
    .recovery = RecoveryNames{.prefix = "patch_", .title = "Recover Unsaved Patch"},
};

PatchEditing::PatchEditing(IAppFrame& frame) : m_saveAsPatch(std::make_unique<SaveAsPatch>(frame))
{
    frame.GetParts().documentKinds.push_back(&kPatchDocuments);
    frame.GetCommands().Add(
        ID_FileSaveAsPatch, [this] { m_saveAsPatch->Run(); }, [this] { return m_saveAsPatch->CanRun(); });
}

PatchEditing::~PatchEditing() = default;
