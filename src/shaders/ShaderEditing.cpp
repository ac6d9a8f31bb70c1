#include "shaders/ShaderEditing.h"

#include "shaders/ShaderPanel.h"
#include "ui/CommandIds.h"
#include "ui/IAppFrame.h"

namespace {

constexpr std::string_view kExtensions[] = {"ceshad", "glsl", "frag"};

bool OpenShaderPack(IAppFrame& frame, std::span<const std::uint8_t> pack, const wxString& name, const wxString& source)
{
    auto& panel = dynamic_cast<ShaderPanel&>(frame.MakeDocument(kShaderDocuments));
    wxString ignored;
    const bool isLoaded = panel.LoadCeshadData(pack, name, source, ignored);
    if (isLoaded)
        frame.AddDocument(panel, true);
    else
        panel.Destroy();
    return isLoaded;
}

} // namespace

const DocumentKind kShaderDocuments = {
    .word = "shader",
    .extensions = kExtensions,
    .make = [](wxWindow* parent, IAppFrame& frame, int number) -> DocumentPanel* {
        return new ShaderPanel(parent, frame, number);
    },
    .recovery = RecoveryNames{.prefix = "shader_", .title = "Recover Unsaved Shader"},
};

ShaderEditing::ShaderEditing(IAppFrame& frame)
{
    WindowParts& parts = frame.GetParts();
    parts.documentKinds.push_back(&kShaderDocuments);
    parts.commands.Add(ID_FileNewShader, [&frame] { frame.AddDocument(frame.MakeDocument(kShaderDocuments), true); });
    parts.services.OpenShaderPack = [&frame](std::span<const std::uint8_t> pack, const wxString& name,
                                             const wxString& source) {
        return OpenShaderPack(frame, pack, name, source);
    };
}
