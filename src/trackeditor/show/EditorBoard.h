#pragma once

#include "gamedata/tracks/GridGraph.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

// The table on which a track is made, in its theme's colours, with a soft mark for each piece of road.
class EditorBoard : public Component {
public:
    void Build(const GridGraph& grid, const TrackBuilder& theme);

private:
    Ref<Object> _shown;
};

}  // namespace vexa
