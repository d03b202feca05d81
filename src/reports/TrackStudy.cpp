#include "reports/TrackStudy.h"

#include <string>

#include "engine/graphics/effects/PostEffects.h"
#include "engine/scene/Show.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "track/display/TrackPicture.h"
#include "track/records/LoadTrack.h"

// The game's option `--show` can show tracks. A track's file names the track's best spot: its `studyDistance`.
//
// --show tracks               the menu's pictures of all tracks, side by side
// --show track/NAME/top       the whole track from above
// --show track/NAME/seat      the road at the best spot, as a player sees it from behind his car
// --show track/NAME/seat-800  the same, 800 metres from the start of the road
// --show track/NAME/air       the best spot from the air: the build photographs this for the menu
namespace vexa {

void LookFromSeat(const Track& track, Camera& camera, float metres) {
    const Spline& road = *track.CenterLine();
    const SplineFrame at = road.FrameAt(metres / road.Length());
    const Vector3 ahead = road.At((metres + 22) / road.Length());
    camera.FieldOfView = 62;
    const Vector3 eye = at.Position - at.Forward * 5 + Vector3::Up * 2.9f;
    camera.Owner().SetPlace(eye, Quaternion::LookRotation(ahead + Vector3::Up * 1.1f - eye));
}

namespace {

void LookFromAbove(const Track& track, Camera& camera) {
    Bounds area;
    for (const auto& knot : track.CenterLine()->Knots) area.Add(knot->Position);
    const Vector3 size = area.Size();
    constexpr float PictureShape = 1.7f;  // width by height
    // The metres of ground between the lower and the upper edge of the picture: the track and a margin.
    const float pictureHeight = std::max(size.X / PictureShape, size.Z) * 1.12f + 60;
    camera.FieldOfView = 42;
    camera.Near = 60;
    camera.Far = 6000;
    const Vector3 away{0, pictureHeight * 1.1f, -pictureHeight * 0.62f};
    camera.Owner().SetPlace(area.Center() + away, Quaternion::LookRotation(-away));
}

void LookFromAir(const Track& track, Camera& camera, float metres) {
    const Spline& road = *track.CenterLine();
    const SplineFrame at = road.FrameAt(metres / road.Length());
    const Vector3 ahead = road.At((metres + 60) / road.Length());
    const Vector3 side = Cross(Vector3::Up, at.Forward);
    camera.FieldOfView = 44;
    const Vector3 eye = at.Position - at.Forward * 26 - side * 15 + Vector3::Up * 17;
    camera.Owner().SetPlace(eye, Quaternion::LookRotation(ahead + Vector3::Up * 4 - eye));
}

// `what` is a track's name, a slash and a view: "NAME/top".
bool ShowTrack(std::string_view what) {
    const std::size_t slash = what.find('/');
    const bool hasView = slash != std::string_view::npos;
    const std::string name(what.substr(0, slash));
    const std::string view(hasView ? what.substr(slash + 1) : "");
    Track* track = LoadTrack(name, ObjectMode::Play);
    if (!track || !track->CenterLine()) return false;
    auto& camera = Object::Create("Camera").Add<Camera>();
    camera.Owner().Add<PostEffects>();
    const float best = GetProperty(track->Data, "studyDistance", 30.0f);
    if (view == "top") {
        LookFromAbove(*track, camera);
    } else if (view == "air") {
        LookFromAir(*track, camera, best);
    } else {  // "seat" or "seat-800"
        const std::size_t dash = view.find('-');
        const bool hasMetres = dash != std::string::npos;
        LookFromSeat(*track, camera, hasMetres ? std::strtof(view.c_str() + dash + 1, nullptr) : best);
    }
    return true;
}

static RegisterShow registered("track", ShowTrack);

// Shows the menu's pictures of all tracks on one sheet, to check that they can be told apart at a glance.
bool ShowAllTracks(std::string_view) {
    constexpr int Columns = 4;
    constexpr Vector2 Cell{320, 202}, Card{318, 200};
    Object& sheet = Object::Create("Tracks");
    const std::vector<std::string> tracks = ShippedTracks();
    const auto rows = (static_cast<int>(tracks.size()) + Columns - 1) / Columns;
    sheet.Add<Canvas>().ReferenceSize = {Columns * Cell.X, static_cast<float>(rows) * Cell.Y};
    int index = 0;
    for (const std::string& track : tracks) {
        Object& card = Object::Create(track, &sheet);
        Rect& place = card.Add<Rect>();
        place.Anchor = Anchor::TopLeft;
        place.Position = {static_cast<float>(index % Columns) * Cell.X + 1,
                          -static_cast<float>(index / Columns) * Cell.Y - 1};
        place.Size = Card;
        card.Add<TrackPicture>().SetTrack(track);
        ++index;
    }
    return true;
}

static RegisterShow all("tracks", ShowAllTracks);

}  // namespace

}  // namespace vexa
