#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

class Track;
class TrackBuilder;  // a theme: its colours, and the steps that build a track
struct SceneryModel;

// Draws the things that stand beside a road. The ground is divided into squares, and the things in a square are joined
// into a few meshes.
class SceneryBatch : public Component {
public:
    // The batch of that track, made on first use.
    static SceneryBatch& Of(Track& track);

    // Adds a thing. `isInReach` tells whether cars can get to it. Such a thing stops them if its model is solid.
    // Things that stop cars always stay. Any other thing is left out when its space is taken by a thing that stops cars
    // or by one that was added later.
    void Add(const std::string& model, const Matrix4& place, const TrackBuilder& theme, bool isInReach = true);
    // Makes a few of the missing meshes, so that a track can appear over several frames. Returns false when no mesh is
    // missing any more.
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

    // Returns the model to draw for a thing of that name. If the model has variants, the result is the variant whose
    // nearest copy stands farthest from `at`.
    const SceneryModel& Choose(const std::string& name, Vector3 at, const TrackBuilder& theme);
    // Returns how many metres from `at` the nearest copy of this board stands. The result is never more than the
    // distance that a driver can see, also when there is no copy.
    float DistanceToCopy(const SceneryModel& board, Vector3 at) const;

    void SortIntoSquares();
    void ShowSquare(const Square& square);
    void MakeSolid();
    void ShadeFeet(Track& track);  // darkens the ground round legs and trunks

    std::vector<Thing> _added;   // in no square yet
    std::vector<Board> _boards;  // remembered so that copies don't stand close together
    std::map<std::pair<int, int>, Square> _squares;
    std::vector<Thing> _shown;  // the things of all squares whose meshes are made
    bool _isSeen = true;        // false without a screen: then only colliders are made
};

}  // namespace vexa
