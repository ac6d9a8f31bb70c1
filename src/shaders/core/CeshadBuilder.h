#pragma once

#include "shaders/core/ShaderPack.h"

#include <chrono>
#include <filesystem>
#include <stop_token>

/// Turns a user's shading function into a pack that the newer games load, with the help of compilers that are installed
/// beside the program.
namespace CeshadBuilder {

/// Where the compilers are; empty for those that aren't installed.
struct Config
{
    std::filesystem::path glslc;
    std::filesystem::path spirvCross;
    std::filesystem::path dxc;
    /// \name Two ways to the same part of a pack, which may be missing
    /// @{
    std::filesystem::path fxc;
    std::filesystem::path vkd3dCompiler;
    /// @}
};

/// Finds what is installed now.
Config FindTools();

/// Whether the compilers that every build needs are there. Otherwise `missing` lists those that aren't.
bool ToolsAvailable(const Config& config, wxString& missing);

struct Input
{
    std::string source; ///< what the user wrote
    std::string_view wrapper;
    std::string_view tintCommon;
    std::filesystem::path includeDir = {}; ///< empty for none
    std::chrono::milliseconds toolTimeLimit = std::chrono::seconds(60);
    std::stop_token stop = {};
};

/// Where a build stopped.
enum class Stage
{
    None,
    Tools,
    BuildMarkers,
    Splice,
    Compile,
    Msl,
    Hlsl,
    Dxil,
    Dxbc,
    InputOutput,
};

/// Whom a failure concerns.
enum class Audience
{
    User,        ///< whoever wrote the shader
    Waiting,     ///< whoever waits for it: a compiler took too long, for whatever reason
    Environment, ///< this computer can't build shaders
    Internal,    ///< the program itself is wrong
};

struct Result
{
    bool ok = false;
    std::vector<std::uint8_t> pack = {};
    Stage stage = Stage::None;
    Audience audience = Audience::Internal;
    wxString message = {};
    wxString detail = {}; ///< what the failing tool said
};

/// Waits for all compilers, so it belongs on a thread of its own.
Result Build(const Config& config, const Input& input);

} // namespace CeshadBuilder
