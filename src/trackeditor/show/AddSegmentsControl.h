#pragma once

#include "engine/graphics/Camera.h"
#include "track/build/Track.h"

namespace vexa {

// The handle at the road's open end, by which the player lengthens the road, and the flag at its start, to which the
// road must come back.
class AddSegmentsControl : public Component {
public:
    // Null hides it.
    void UpdateControl(Track* track);
    // Whether the finger lies on the handle.
    bool IsTouched(const Camera& eye, Vector2 finger) const;

    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<Object> _handle, _flag;
};

}  // namespace vexa
