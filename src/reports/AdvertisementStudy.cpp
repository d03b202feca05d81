#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/scene/Show.h"
#include "gamedata/MasterCatalog.h"
#include "services/TransitionScreenAds.h"
#include "track/build/Track.h"
#include "track/records/LoadTrack.h"
#include "vehicle/assembly/ParkedCar.h"

// `--show advertisement/badger`: the car on the road where it is advertised, as the build photographs it.
namespace vexa {

static bool ShowAdvertised(std::string_view car) {
    const auto& all = TransitionScreenAd::All();
    const auto ad = std::ranges::find(all, car, &TransitionScreenAd::Car);
    const Track* track = ad == all.end() ? nullptr : LoadTrack(ad->Track, ObjectMode::Play);
    if (!track || !track->CenterLine()) return false;
    const Spline& road = *track->CenterLine();
    const SplineFrame at = road.FrameAt(ad->Metres / road.Length());
    const Quaternion heading = Quaternion::LookRotation(at.Forward);
    ParkCar(*MasterCatalog::FindCarOfFile(car), /*parent=*/nullptr)
        .SetPlace(at.Position, Quaternion::LookRotation(at.Forward, at.Up));

    // The camera stands low. It aims a little to the left of the car, because the words stand on the picture's left.
    const Vector3 away = heading * Quaternion::Euler(0, ad->Side, 0) * Vector3::Forward;
    const Vector3 eye = at.Position + away * 7.9f + Vector3::Up * 1.15f;
    const Vector3 right = Cross(Vector3::Up, -away);  // as the camera sees it
    const Vector3 aim = at.Position - right * 0.8f + Vector3::Up * 0.95f;
    auto& camera = Object::Create("Camera").Add<Camera>();
    camera.FieldOfView = 36;
    camera.FineEdges = true;
    camera.Owner().SetPlace(eye, Quaternion::LookRotation(aim - eye));
    camera.Owner().Add<PostEffects>();
    return true;
}

static const RegisterShow registered("advertisement", ShowAdvertised);

}  // namespace vexa
