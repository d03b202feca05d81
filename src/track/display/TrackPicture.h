#pragma once

#include <filesystem>
#include <string>

#include "core/UseEngine.h"
#include "engine/ui/RawImage.h"

namespace vexa {

// Shows a photograph of a track. The build makes the photographs of the game's own tracks, and the track editor makes
// those of the tracks that the player builds. Nothing is shown for a track without a photograph.
class TrackPicture : public RawImage {
public:
    std::string Track;  // id of the track that is shown at first; empty for none

    void OnCreated() override {
        if (!Track.empty()) SetTrack(Track);
    }
    void SetTrack(const std::string& id);
    // The file with the picture of a track that the player made.
    static std::filesystem::path OwnFile(const std::string& id);

    static void Describe(auto& type) {
        RawImage::Describe(type);
        type.Field("Track", &TrackPicture::Track);
    }
};

}  // namespace vexa
