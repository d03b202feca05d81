#include "track/road/TrackLoftGenerator.h"

#include "track/build/RoadWidth.h"
#include "track/build/TrackBlock.h"
#include "track/build/TrackBuilder.h"
#include "track/land/RoadMap.h"

namespace vexa {

std::vector<TrackLoftGenerator::SegmentGroup> TrackLoftGenerator::GroupSegments(
    const std::function<std::string(const TrackBlock&)>& getGroupKey, const std::vector<Ref<TrackBlock>>& blocks) {
    std::vector<SegmentGroup> groups;
    bool goesOn = false;  // whether the block belongs to the last group
    for (TrackBlock* block : blocks) {
        if (!block) continue;
        const std::string key = getGroupKey(*block);
        goesOn = goesOn && groups.back().Key == key;
        if (key == "none") continue;
        if (!goesOn) groups.push_back({key, {}});
        goesOn = true;
        groups.back().segments.push_back(block);
    }
    return groups;
}

// A loft is a road mesh that follows the path.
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
    loft.Inset = RoadInset(track);
    loft.Mouths = MouthsOf(track);  // of roads that join this one
    loft.Build(*track.TrackBuilder);
    if (loft.GroundMesh()) track.RoadMeshes.push_back(loft.GroundMesh());
    return loft;
}

void TrackLoftGenerator::Execute(Track& track) {
    CreatedLofts.clear();
    // Only dynamic blocks need a road here: the others bring their own.
    const auto groups = GroupSegments(
        [](const TrackBlock& block) { return dynamic_cast<const DynamicTrackBlock*>(&block) ? "dynamic" : "none"; },
        track.TrackBlocks);
    Log(std::to_string(groups.size()) + " element groups ");
    const Spline* center = track.CenterLine();
    if (groups.empty() || !center) return;
    if (LoftSources.empty() || !LoftSources.front()) throw std::runtime_error("the theme has no road loft");

    const std::vector<Vector2> bridges = BridgesOf(track);
    for (const SegmentGroup& group : groups) {
        const float start = center->Nearest(group.segments.front()->StartKnot->Position).Fraction;
        float end = center->Nearest(group.segments.back()->EndKnot->Position).Fraction;
        if (end <= start + 1e-4f) end += 1;  // the group runs on past the path's start
        CreatedLofts.push_back(
            &LoftRoad(track, *LoftSources.front(), start, std::min(end - start, 1.0f), bridges, OffsetY));
    }
}

static RegisterComponent<TrackLoftGenerator> registered("TrackLoftGenerator");

}  // namespace vexa
