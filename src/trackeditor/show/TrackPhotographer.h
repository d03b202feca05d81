#pragma once

#include "engine/graphics/Texture.h"
#include "track/build/Track.h"

namespace vexa {

// Takes the picture by which the list shows a track that the player made.
class TrackPhotographer : public Component {
public:
    void Photograph(const Track& track);

private:
    Routine Develop(Ref<Object> eye, std::shared_ptr<Texture> picture, std::string trackId);
};

}  // namespace vexa
