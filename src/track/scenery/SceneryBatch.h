#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

class Track;
class TrackBuilder;
struct SceneryModel;

// Gathers the things that stand beside a road and draws those of one square together.
class SceneryBatch : public Component {
public:
    // The batch of that track, made on first use.
    static SceneryBatch& Of(Track& track);

    // Out of the cars' reach, a thing isn't solid. Of things that want the same place, the solid ones stay; if
    // there are none, the one added last does.
    void Add(const std::string& model, const Matrix4& place, const TrackBuilder& theme, bool isInReach = true);
    // Makes a few of the meshes, so that a track can appear over several frames; false when none are left.
    bool ShowNext();
    // Makes the meshes that are still missing, and the colliders.
    void Finish(Track& track);

private:
    struct Thing {
        const SceneryModel* Model;
        Matrix4 Place;
        bool IsSolid;
    };
    using Square = std::vector<Thing>;
    // A thing whose model has variants, such as an advertisement.
    struct Board {
        const SceneryModel* Model;
        Vector3 At;
    };

    const SceneryModel& Choose(const std::string& name, Vector3 at, const TrackBuilder& theme);
    // Metres to the nearest copy of that board; no more than a driver sees.
    float ToNext(const SceneryModel& board, Vector3 at) const;

    void SortIntoSquares();
    void ShowSquare(const Square& square);
    void MakeSolid();
    void ShadeFeet(Track& track);  // darkens the ground round legs and trunks

    std::vector<Thing> _added;   // in no square yet
    std::vector<Board> _boards;  // remembered so that copies don't stand close together
    std::map<std::pair<int, int>, Square> _squares;
    Square _shown;        // what has its mesh already
    bool _isSeen = true;  // false without a screen: then only colliders are made
};

}  // namespace vexa
