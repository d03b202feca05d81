#pragma once

#include "core/UseEngine.h"
#include "engine/ui/RawImage.h"

namespace vexa {

// A postcard from a shipped track, as the build photographs it. Empty for a track that has none.
class TrackPicture : public RawImage {
public:
    void SetTrack(const std::string& id);

    static void Describe(auto& type) { RawImage::Describe(type); }
};

}  // namespace vexa
