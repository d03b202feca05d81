#pragma once

#include "engine/ui/Pointer.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

// The button of a thing to place: a finger drags the thing out of the panel onto the land.
class TrackObjectButton : public Component, public PointerTarget {
public:
    // Shows a picture of the thing, as the track's `theme` builds it.
    void Initialize(ObjectOnTrack& trackObject, TrackBuilder& theme);
    ObjectOnTrack* TrackObject() const { return _trackObject; }

    // A finger that moves up out of the panel takes the thing along; one that moves sideways scrolls the panel.
    bool WantsDrag(Vector2 direction) const override { return direction.Y > 0.6f * std::abs(direction.X); }
    void OnDragBegin(const PointerEvent&) override;
    void OnTouched(const PointerEvent&) override { _isTouched = true; }
    // Watches a finger that scrolls the panel. As soon as it leaves the panel at the top, the scrolling ends, and the
    // finger takes the thing along.
    void OnFrame() override;
    bool WantsPresses() const override { return true; }
    // After a tap the button hops, to show in which direction its thing is dragged out.
    void OnPointerClick(const PointerEvent&) override;

private:
    bool _isTouched = false;
    Ref<ObjectOnTrack> _trackObject;
};

}  // namespace vexa
