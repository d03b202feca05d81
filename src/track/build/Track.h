#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/flow/EventManager.h"
#include "engine/shapes/Mesh.h"
#include "engine/shapes/Spline.h"
#include "gamedata/tracks/TrackData.h"

namespace engine {
class NavMesh;
}

namespace vexa {

class GoalCheckPoint;
class GridGraph;
class LapCheckPoint;
class ObjectOnTrack;
class TrackBlock;
class TrackBuilder;

// A track in the scene. Its record lists the segments of the road, and the objects that stand on it. From the record,
// the theme builds everything below RootObject. After a change of the record, all of it is built anew.
class Track : public Component {
public:
    // A stretch beside the main road, on a track with several ways.
    struct SideRoad {
        Spline Path;                   // open, in world coordinates
        std::vector<Vector2> Bridges;  // where each bridge starts and ends, as fractions of the path
    };

    TrackData Data;                        // the record
    Ref<vexa::TrackBuilder> TrackBuilder;  // the theme
    std::shared_ptr<GridGraph> TrackGrid;  // the editor's cells; null in a race

    // What was built.
    Ref<Object> RootObject;
    Ref<SplineShape> TrackPath;  // the centre lines: first the main road's, then one for each side road
    float RoadWidth = 14;        // metres of road between the kerbs
    std::vector<SideRoad> SideRoads;
    std::vector<Ref<TrackBlock>> TrackBlocks;             // the pieces of road, one for each segment
    std::vector<std::shared_ptr<const Mesh>> RoadMeshes;  // what wheels roll on, in world coordinates
    std::shared_ptr<const engine::NavMesh> NavMeshData;   // the AI drivers' map, if the track was modelled by hand
    std::vector<Ref<ObjectOnTrack>> ObjectsOnTrack;
    std::vector<Ref<Object>> StartPositions;  // pole first; they look along the road
    Ref<GoalCheckPoint> Goal;                 // the finish line
    Ref<Component> Collectibles;              // the coins of a race
    Ref<Component> TrackEnvironment;          // set by EnvironmentGenerator in src/spare; null in the game
    // Tells when a car passes a checkpoint, ends a lap, or has to be put back on the road. Each build makes a new one,
    // without listeners.
    Ref<vexa::EventManager> EventManager;

    // Makes a track and builds it. Null, with the reason in the log, when the record can't be built.
    static Track* CreateTrack(TrackData data, vexa::TrackBuilder& builder);
    // The same in two steps, for building over several frames: this makes an empty track, and Build fills it.
    static Track& CreateEmpty(TrackData data, vexa::TrackBuilder& builder);
    Routine Build();
    bool IsBuilt() const;

    // Builds everything anew, after the record was changed. LoadTrackData, AddObject and RemoveObject call it by
    // themselves.
    void TrackDataChanged();
    void LoadTrackData(TrackData data);
    TrackData& GetTrackData() { return Data; }

    // The next four functions throw std::invalid_argument when the thing to add exists already, or the thing to remove
    // doesn't exist.

    // AddObject puts the object last, or before the one that stands at that index.
    void AddObject(ObjectOnTrackData object, std::size_t index = std::string::npos);
    void RemoveObject(const ObjectOnTrackData& object);
    // Without `rebuildTrack`, the caller must call TrackDataChanged after his last change.
    void AddTrackSegments(const std::vector<TrackSegment>& segments, bool rebuildTrack);
    void RemoveTrackSegments(const std::vector<TrackSegment>& segments, bool rebuildTrack);

    // Throws std::invalid_argument for an unknown id.
    ObjectOnTrack& GetObjectOnTrackById(std::string_view instanceId);
    // Null for an unknown id.
    TrackSegment* GetTrackSegmentById(std::string_view id);
    std::vector<TrackSegment>& TrackSegments() { return Data.TrackSegmentDatas; }
    // Whether the road is a ring. SetClosed changes only the record.
    bool Closed() const { return Data.IsClosed; }
    void SetClosed(bool closed) { Data.IsClosed = closed; }

    // In driving order; empty without a goal.
    const std::vector<Ref<LapCheckPoint>>& Checkpoints() const;
    // The road's centre line; null while nothing is built.
    const Spline* CenterLine() const;

    // The next three functions are only for the code that builds the track.

    // Adds start positions: the object's children "StartPositions/Position1", "StartPositions/Position2" and so on.
    void AddStartPositions(const Object& object);
    void SetNavMesh(std::shared_ptr<const engine::NavMesh> mesh);
    void ClearNavMeshes();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void ClearBuilt();
    // Shows or hides all TrackBlocks, also those from a TrackBlockPool, which may lie elsewhere in the scene.
    void SetBlocksActive(bool active);
};

}  // namespace vexa
