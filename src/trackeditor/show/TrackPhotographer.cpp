#include "trackeditor/show/TrackPhotographer.h"

#include <utility>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Window.h"
#include "engine/physics/Physics.h"
#include "track/display/TrackPicture.h"

namespace vexa {

static RegisterComponent<TrackPhotographer> registered("TrackPhotographer");

static constexpr int Width = 552, Height = 348;  // pixels
static constexpr float Tilt = 50;                // degrees that the camera looks down
static constexpr float Far = 600;                // metres from the camera to the middle of the track

void TrackPhotographer::Photograph(const Track& track) {
    if (!Window::IsOpen() || !track.CenterLine()) return;
    Bounds area;
    for (const TrackSegment& segment : track.Data.TrackSegmentDatas) area.Add(segment.GridPosition);
    Object& eye = Object::Create("Photographer", &Owner());
    const Quaternion look = Quaternion::Euler(Tilt, 0, 0);
    eye.SetPlace(area.Center() - look * Vector3::Forward * Far, look);
    auto& camera = eye.Add<Camera>();
    camera.Target = Texture::CreateTarget(Width, Height);
    camera.Depth = -20;  // this camera draws earlier than those of the screen
    camera.Orthographic = true;
    // Room for all of the road, which is seen at a slant, and for some land around it.
    camera.OrthographicSize = std::max(area.Size().Z * 0.42f, area.Size().X * 0.36f) + 45;
    camera.Far = Far * 3;
    camera.Layers = ~(1u << Physics::Layer("Interface"));
    _eye = &eye;
    Start(Develop(&eye, camera.Target, track.Data.Id));
}

void TrackPhotographer::WhenDone(std::function<void()> then) {
    if (!_eye) return then();
    _then = std::move(then);
}

Routine TrackPhotographer::Develop(Ref<Object> eye, std::shared_ptr<Texture> picture, std::string trackId) {
    // Not every frame is drawn. So this waits until something shows in the middle of the picture.
    constexpr int Patience = 90;  // frames
    bool isTaken = false;
    for (int i = 0; i < Patience && !isTaken; ++i) {
        co_await NextFrame();
        picture->ReadBack();
        isTaken = picture->GetPixel(Width / 2, Height / 2).A > 0;
    }
    if (isTaken) picture->SavePng(TrackPicture::OwnFile(trackId));
    const bool isLast = _eye == eye;  // no other picture was begun meanwhile
    if (eye) eye->Destroy();
    if (!isLast) co_return;
    _eye = nullptr;
    if (const auto then = std::exchange(_then, {})) then();
}

}  // namespace vexa
