/*
 * Sizes the preview camera from the radius of the road that InstantiateSpline has just built, so
 * the order matters; without a road the camera keeps its size.
 */
#include "spare/menu/MainScreenBGController.h"

namespace vexa {

static const RegisterComponent<MainScreenBGController> registered("MainScreenBGController");

Object* MainScreenBGController::CreateTrackPreview(Object& parent, const Track& track) {
    Object* const made = _road.InstantiateSpline(parent, track);
    if (made) TrackPreview->OrthographicSize = _road.GetMeshRadius();
    return made;
}

}  // namespace vexa
