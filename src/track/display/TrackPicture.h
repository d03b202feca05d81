#pragma once

#include <filesystem>
#include <string>

#include "core/UseEngine.h"
#include "engine/ui/RawImage.h"

namespace vexa {

// A photograph of a track. The build makes the pictures of shipped tracks, the editor those of the player's own. Empty
// for a track without one.
class TrackPicture : public RawImage {
public:
    std::string Track;  // the one that is shown at first; none when empty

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
