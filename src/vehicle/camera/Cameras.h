#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"

namespace vexa {

// The cameras of the scene, for markers that follow something in the world.
class Cameras : public Component {
public:
    // The component that was made last; null in a scene that has none.
    static Cameras* Instance() { return _instance; }

    Ref<engine::Camera> Camera;
    Ref<engine::Camera> UICamera;

    void OnCreated() override { _instance = this; }

    static void Describe(auto& type) {
        type.Field("Camera", &Cameras::Camera);
        type.Field("UICamera", &Cameras::UICamera);
    }

private:
    static inline Ref<Cameras> _instance;
};

}  // namespace vexa
