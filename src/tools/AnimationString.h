#pragma once

#include "core/GameVersion.h"

#include <wx/string.h>

/// Whose poses an animation has. The newer games don't tell them apart.
enum class PoseKind
{
    Object,
    Creature,
};

/// The poses of an animation, one after the other up or down.
struct PoseRange
{
    int first = 0;
    int last = 0;
    bool loops = false;
    PoseKind kind = PoseKind::Object;
};

struct AnimationString
{
    wxString text;   ///< empty when the game couldn't play it
    wxString status; ///< how long it is, or why there is none
};

int HighestPose(GameVersion game, PoseKind kind);

/// The poses as the game's animation commands take them, such as "[0 1 2 255]".
AnimationString MakeAnimationString(GameVersion game, const PoseRange& poses);
