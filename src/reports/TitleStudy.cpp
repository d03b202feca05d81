#include "engine/base/Files.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/scene/Show.h"
#include "engine/scene/Template.h"
#include "gamedata/MasterCatalog.h"
#include "track/build/Track.h"
#include "track/records/LoadTrack.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/effects/KeepClearOfCar.h"

// `--show title`: the picture that the game opens with, as the build photographs it.
namespace vexa {

struct TitleCar {
    std::string Car;  // the name of its file in content/cars, without the ending
    // Metres from the point on the road where the picture is taken: to the right, up, and ahead along the road.
    Vector3 Place;
    float Turn = 0;   // degrees from the road's direction
    float Smoke = 0;  // how fast the smoke of the rear tyres flies backwards, in metres a second; 0: no smoke

    static void Describe(auto& type) {
        type.Field("Car", &TitleCar::Car);
        type.Field("Place", &TitleCar::Place);
        type.Field("Turn", &TitleCar::Turn);
        type.Field("Smoke", &TitleCar::Smoke);
    }
};

// What content/title.json says.
struct TitlePicture {
    std::string Track;
    float Metres = 0;     // from the track's start to the point on the road where the picture is taken
    Vector3 Eye, Target;  // of the camera: metres right of that point, above it, and ahead
    float Tilt = 0;       // degrees
    float FieldOfView = 36;
    std::vector<TitleCar> Cars;

    static void Describe(auto& type) {
        type.Field("Track", &TitlePicture::Track);
        type.Field("Metres", &TitlePicture::Metres);
        type.Field("Eye", &TitlePicture::Eye);
        type.Field("Target", &TitlePicture::Target);
        type.Field("Tilt", &TitlePicture::Tilt);
        type.Field("FieldOfView", &TitlePicture::FieldOfView);
        type.Field("Cars", &TitlePicture::Cars);
    }
};

static void AddTyreSmoke(const CarValues& values, Object& car, float speed) {
    for (const Vector3& wheel : {values.RearLeftWheelPos, values.RearRightWheelPos}) {
        Object* smoke = Instantiate("effects/tyre-smoke", &car);
        smoke->SetLocalPosition({wheel.X, 0.25f, wheel.Z - 0.3f});
        smoke->SetLocalRotation(Quaternion::Euler(0, 180, 0));
        KeepClearOfCar(values, car, {smoke});
        Particles& trail = *smoke->Get<Particles>();
        trail.Settings.Speed = {speed * 0.7f, speed};
        trail.Settings.Spread = 12;
        trail.Settings.Rise = 1;
        trail.Play();
    }
}

static bool ShowTitle(std::string_view) {
    const auto title = FromJson<TitlePicture>(Files::ReadJson(Files::Content() / "title.json"));
    const Track* track = LoadTrack(title.Track, ObjectMode::Play);
    if (!track || !track->CenterLine()) return false;
    const Spline& road = *track->CenterLine();
    const SplineFrame spot = road.FrameAt(title.Metres / road.Length());
    const Quaternion heading = Quaternion::LookRotation(spot.Forward);

    for (const TitleCar& each : title.Cars) {
        const CarValues* values = MasterCatalog::FindCarOfFile(each.Car);
        if (!values) return false;
        const SplineFrame at = road.FrameAt((title.Metres + each.Place.Z) / road.Length());
        Object& car = ParkCar(*values, /*parent=*/nullptr);
        car.SetPlace(at.Position + at.Right * each.Place.X + at.Up * each.Place.Y,
                     Quaternion::LookRotation(at.Forward, at.Up) * Quaternion::Euler(0, each.Turn, 0));
        if (each.Smoke > 0) AddTyreSmoke(*values, car, each.Smoke);
    }

    const Vector3 eye = spot.Position + heading * title.Eye;
    auto& camera = Object::Create("Camera").Add<Camera>();
    camera.FieldOfView = title.FieldOfView;
    camera.FineEdges = true;
    camera.Owner().SetPlace(eye, Quaternion::LookRotation(spot.Position + heading * title.Target - eye) *
                                     Quaternion::Euler(0, 0, title.Tilt));
    camera.Owner().Add<PostEffects>();
    return true;
}

static const RegisterShow registered("title", ShowTitle);

}  // namespace vexa
