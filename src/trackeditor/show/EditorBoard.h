#pragma once

#include "gamedata/tracks/GridGraph.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

// The table on which a track is made, in its theme's colours.
class EditorBoard : public Component {
public:
    void Build(const GridGraph& grid, const TrackBuilder& theme);  // each theme is a TrackBuilder

private:
    Ref<Object> _shown;
};

}  // namespace vexa
