#pragma once

#include "engine/graphics/Camera.h"
#include "spare/track/SplineInstantier.h"

namespace vexa {

// Shows a track behind the menu, with a camera of its own.
class MainScreenBGController : public Component {
public:
    Ref<Camera> TrackPreview;  // looks down on the road's line

    // Makes an object with the track's line, as a child of `parent`, and lets all of the line fit into the camera's
    // picture. Returns null for a track on which nothing is built.
    Object* CreateTrackPreview(Object& parent, const Track& track);

    static void Describe(auto& type) { type.Field("TrackPreview", &MainScreenBGController::TrackPreview); }

private:
    SplineInstantier _road;
};

}  // namespace vexa
