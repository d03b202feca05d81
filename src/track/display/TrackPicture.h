#pragma once

#include <filesystem>
#include <string>

#include "core/UseEngine.h"
#include "engine/ui/RawImage.h"

namespace vexa {

// A postcard from a track, as the build photographs those that are shipped and the editor those of the player. Empty
// for a track that has none.
class TrackPicture : public RawImage {
public:
    std::string Track;  // to begin with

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
