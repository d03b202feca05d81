#pragma once

#include "engine/ui/Pointer.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

// A thing to place: drawn out of the panel onto the land.
class TrackObjectButton : public Component, public PointerTarget {
public:
    void Initialize(ObjectOnTrack& trackObject, TrackBuilder& theme);
    ObjectOnTrack* TrackObject() const { return _trackObject; }

    // Along the panel it scrolls.
    bool WantsDrag(Vector2 direction) const override { return direction.Y > 0.6f * std::abs(direction.X); }
    void OnDragBegin(const PointerEvent&) override;
    void OnTouched(const PointerEvent&) override { _isTouched = true; }
    // A finger that sets out sideways takes the thing along as soon as it leaves the panel.
    void OnFrame() override;
    bool WantsPresses() const override { return true; }
    // A tap shows which way it wants to go.
    void OnPointerClick(const PointerEvent&) override;

private:
    bool _isTouched = false;
    Ref<ObjectOnTrack> _trackObject;
};

}  // namespace vexa
