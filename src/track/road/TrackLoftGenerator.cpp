#include "track/road/TrackLoftGenerator.h"

#include "track/build/RoadWidth.h"
#include "track/build/TrackBlock.h"
#include "track/build/TrackBuilder.h"
#include "track/land/RoadMap.h"

namespace vexa {

// A track is a row of blocks. Static ones bring their own piece of road. Dynamic ones bend with the track's path: their
// road is a loft, a mesh that follows the path. Places on the path are fractions of its length; a bridge has two, where
// it starts and ends.

static RegisterComponent<TrackLoftGenerator> registered("TrackLoftGenerator");

static constexpr const char* InNoGroup = "none";  // the key of blocks that GroupSegments leaves out

void TrackLoftGenerator::Execute(Track& track) {
    CreatedLofts.clear();
    const auto keyOf = [](const TrackBlock& block) {
        const bool isDynamic = dynamic_cast<const DynamicTrackBlock*>(&block) != nullptr;
        return isDynamic ? "dynamic" : InNoGroup;
    };
    const auto groups = GroupSegments(keyOf, track.TrackBlocks);
    Log(std::to_string(groups.size()) + " element groups ");
    const Spline* center = track.CenterLine();
    if (groups.empty() || !center) return;
    if (LoftSources.empty() || !LoftSources.front()) throw std::runtime_error("the theme has no road loft");

    const std::vector<Vector2> bridges = BridgesOf(track);
    for (const SegmentGroup& group : groups) {
        const float start = center->Nearest(group.segments.front()->StartKnot->Position).Fraction;
        float end = center->Nearest(group.segments.back()->EndKnot->Position).Fraction;
        // On a closed path, a group can go on past the path's start, where the fractions begin again at 0. A group that
        // goes all the way round ends where it starts.
        const bool goesPastStart = end <= start + 1e-4f;
        if (goesPastStart) end += 1;
        const float length = std::min(end - start, 1.0f);
        CreatedLofts.push_back(&LoftRoad(track, *LoftSources.front(), start, length, bridges, OffsetY));
    }
}

std::vector<TrackLoftGenerator::SegmentGroup> TrackLoftGenerator::GroupSegments(
    const std::function<std::string(const TrackBlock&)>& getGroupKey, const std::vector<Ref<TrackBlock>>& blocks) {
    std::vector<SegmentGroup> groups;
    bool isAfterGap = true;  // nothing stands before the first block, either
    for (TrackBlock* block : blocks) {
        if (!block) continue;
        const std::string key = getGroupKey(*block);
        if (key == InNoGroup) {
            isAfterGap = true;
            continue;
        }
        if (isAfterGap || groups.back().Key != key) groups.push_back({key, {}});
        groups.back().segments.push_back(block);
        isAfterGap = false;
    }
    return groups;
}

RoadLoft& TrackLoftGenerator::LoftRoad(Track& track, const RoadLoft& source, float start, float length,
                                       std::vector<Vector2> bridges, float offsetY) {
    Object& object = *Clone(source.Owner(), track.RootObject);
    object.SetActive(true);
    object.SetLocalPosition(object.LocalRotation() * Vector3{0, offsetY, 0});
    auto& loft = *object.Get<RoadLoft>();
    loft.Path = track.TrackPath;
    loft.Start = start;
    loft.Length = length;
    loft.Bridges = std::move(bridges);
    loft.Inset = RoadInset(track);  // makes the road as wide as this track wants it
    loft.Mouths = MouthsOf(track);  // where other roads join this one
    loft.Build(*track.TrackBuilder);
    if (loft.GroundMesh()) track.RoadMeshes.push_back(loft.GroundMesh());
    return loft;
}

}  // namespace vexa
