#pragma once

#include <vector>

#include "gamedata/tracks/GridGraph.h"
#include "track/build/Track.h"

namespace vexa {

// What grows and lies about on the editor's board: the plants that the theme has beside its roads.
class BoardPlants : public Component {
public:
    void Grow(const GridGraph& grid, const TrackBuilder& theme);
    // Only what stands clear of the road and of the player's things is seen.
    void MakeRoomFor(const Track& track);

private:
    struct Plant {
        Ref<Object> Shown;
        float Reach = 0;  // metres around it that it covers or, being tall, hides
    };

    void Add(const std::string& model, Vector3 at, float width, const TrackBuilder& theme, Random& random);

    std::vector<Plant> _plants;
};

}  // namespace vexa
