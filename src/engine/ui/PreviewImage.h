#pragma once

#include "engine/graphics/Camera.h"
#include "engine/ui/RawImage.h"

namespace engine {

// Shows what a camera sees, in as many pixels as the rectangle has: a car in a card, a track in a panel.
class PreviewImage : public RawImage {
public:
    Ref<Camera> Eye;

    void OnLateFrame() override;
    void OnDisabled() override;

    static void Describe(auto& type) {
        RawImage::Describe(type);
        type.Field("Eye", &PreviewImage::Eye);
    }
};

}  // namespace engine
