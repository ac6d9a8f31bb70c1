#pragma once

#include "shaders/core/CeshadBuilder.h"
#include "shaders/core/CeshadEmbedded.h"
#include "support/TemporaryFolder.h"

#include <string>
#include <string_view>

/// Compilers to test with: the ones of this machine, and small scripts in place of those that it lacks.
class ShaderTools
{
public:
    ShaderTools()
    {
        Write("dxc", "echo dxil >\"$7\"");
        config = CeshadBuilder::FindTools();
        config.dxc = folder.Path() / "dxc";
        config.fxc.clear();
        config.vkd3dCompiler.clear();
    }

    /// A tool that does what the shell commands say.
    std::filesystem::path Write(const std::string& name, const std::string& commands)
    {
        const std::filesystem::path tool = folder.Write(name, "#!/bin/sh\n" + commands + "\n");
        std::filesystem::permissions(tool, std::filesystem::perms::owner_all);
        return tool;
    }

    TemporaryFolder folder;
    CeshadBuilder::Config config;
};

inline constexpr std::string_view kPlainShader = "vec4 shade(vec4 texel, vec2 uv) { return texel; }\n";
