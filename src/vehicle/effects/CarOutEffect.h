#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The burst that shows where a car was taken off the track.
class CarOutEffect : public Component {
public:
    std::string BoomEffect;  // template

    // Makes the burst, if this car hasn't one yet.
    void MyStart();
    // The burst of somebody else's car (`isOthers`) doesn't shake the camera.
    void PlayBoomEffect(Vector3 position, bool isOthers);

    void OnDestroyed() override;

    static void Describe(auto& type) { type.Field("BoomEffect", &CarOutEffect::BoomEffect); }

private:
    Ref<Object> _boom;
    bool _initialized = false;
};

}  // namespace vexa
