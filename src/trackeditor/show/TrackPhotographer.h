#pragma once

#include <functional>

#include "engine/graphics/Texture.h"
#include "track/build/Track.h"

namespace vexa {

// Takes the picture of a track that the player made, for the list of his tracks.
class TrackPhotographer : public Component {
public:
    void Photograph(const Track& track);
    // Calls `then` as soon as no picture is being taken. The photographed track mustn't be removed before that.
    void WhenDone(std::function<void()> then);

private:
    Routine Develop(Ref<Object> eye, std::shared_ptr<Texture> picture, std::string trackId);

    Ref<Object> _eye;  // the camera of the picture that is being taken; null between pictures
    std::function<void()> _then;
};

}  // namespace vexa
