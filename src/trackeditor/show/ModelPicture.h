#pragma once

#include <string>

#include "engine/ui/RawImage.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

// A photograph of a scenery model, as a theme builds it. Each is taken once, in a booth far below the track.
class ModelPicture : public RawImage {
public:
    void Show(const std::string& model, TrackBuilder& theme);

    static void Describe(auto& type) { RawImage::Describe(type); }

private:
    // Waits until the photograph is taken, and clears the booth away.
    static Routine Develop(Ref<Object> booth, std::shared_ptr<Texture> picture);
};

}  // namespace vexa
