#pragma once

#include <vector>

#include "gamedata/tracks/GridGraph.h"
#include "track/build/Track.h"

namespace vexa {

// The plants on the editor's board. They are the same kinds that the track's theme has beside its roads.
class BoardPlants : public Component {
public:
    void Grow(const GridGraph& grid, const TrackBuilder& theme);  // each theme is a TrackBuilder
    // Hides the plants that are too close to the road or to an object that the player has placed, and shows all others.
    void MakeRoomFor(const Track& track);

private:
    struct Plant {
        Ref<Object> Shown;
        float Reach = 0;  // metres around the plant in which it hides the board; more for a tall plant
    };

    void Add(const std::string& model, Vector3 at, float width, const TrackBuilder& theme, Random& random);

    std::vector<Plant> _plants;
};

}  // namespace vexa
