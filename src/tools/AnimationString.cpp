#include "tools/AnimationString.h"

#include <algorithm>
#include <cstdlib>
#include <string>

namespace {

constexpr int kLoopMarker = 255;
constexpr int kMostFrames = 100;
constexpr int kMostDigits = 32; ///< in Creatures 2

int CountPoses(const PoseRange& poses)
{
    return std::abs(poses.last - poses.first) + 1;
}

/// Writes each pose with at least that many digits.
wxString JoinPoses(const PoseRange& poses, int digits, const wxString& separator)
{
    wxString text;
    const int step = poses.first <= poses.last ? 1 : -1;
    for (int pose = poses.first; pose != poses.last + step; pose += step)
        text += (text.empty() ? wxString() : separator) + wxString::Format("%0*d", digits, pose);
    return text;
}

AnimationString MakeFrames(const PoseRange& poses)
{
    if (std::max(poses.first, poses.last) >= kLoopMarker)
        return {"", "Pose 255 is reserved as the loop marker."};
    const int frames = CountPoses(poses) + (poses.loops ? 1 : 0);
    if (frames > kMostFrames)
        return {"", wxString::Format("Exceeds the 100-frame animation limit (%d frames).", frames)};
    return {"[" + JoinPoses(poses, 1, " ") + (poses.loops ? " 255]" : "]"), wxString::Format("%d frames", frames)};
}

} // namespace

int HighestPose(GameVersion game, PoseKind kind)
{
    if (IsNewerGame(game))
        return kLoopMarker - 1;
    if (kind == PoseKind::Object)
        return 9;
    return game == GameVersion::Creatures2 ? 999 : 99;
}

AnimationString MakeAnimationString(GameVersion game, const PoseRange& poses)
{
    if (IsNewerGame(game))
        return MakeFrames(poses);

    const int highest = HighestPose(game, poses.kind);
    const int width = static_cast<int>(std::to_string(highest).size());
    if (std::max(poses.first, poses.last) > highest) {
        return {"", poses.kind == PoseKind::Object
                        ? wxString("Object poses must be single-digit (0-9).")
                        : wxString::Format("Creature poses must be 0-%d (%d digits).", highest, width)};
    }
    const int digits = CountPoses(poses) * width;
    if (game == GameVersion::Creatures2 && digits > kMostDigits)
        return {"", wxString::Format("Exceeds C2's 32-digit animation string limit (%d digits).", digits)};
    return {"[" + JoinPoses(poses, width, "") + (poses.loops ? "R]" : "]"),
            wxString::Format("%d digits%s", digits, poses.loops ? " + repeat" : "")};
}
