#pragma once

#include "ui/DocumentKind.h"
#include "ui/WindowParts.h"

/// Shaders for the newer games: what users write, and the packs that the games load.
extern const DocumentKind kShaderDocuments;

/// Opening and making shaders.
class ShaderEditing : public Capability
{
public:
    explicit ShaderEditing(IAppFrame& frame);
};
