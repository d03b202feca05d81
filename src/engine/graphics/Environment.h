#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Listed.h"

namespace engine {

// Sky, air and exposure, as a theme authors them.
struct Atmosphere {
    Color SkyTop = Color::Hex("#3F83C6");
    Color SkyMiddle = Color::Hex("#9CC9DF");
    Color Horizon = Color::Hex("#FFD2A0");
    Color SunGlow = Color::Hex("#FFC173");  // around the sun, in the sky and in the haze
    float SunSize = 1.6f;                   // degrees from its middle to its edge
    float Clouds = 0.45f;                   // 0 none, 1 covered
    Color CloudColor = Color::Hex("#FFF0DF");

    float Stars = 0;                   // 0: none, 1: a full night sky
    Color Aurora = Color(0, 0, 0, 0);  // alpha says how strong
    Color Lamps = Color(0, 0, 0, 0);   // the light of headlights, on the ground and on cars; alpha says how strong

    // The light on things that the sun doesn't reach.
    Color AmbientTop = Color::Hex("#A3BFEA");
    Color AmbientBottom = Color::Hex("#9A8676");
    float AmbientIntensity = 0.75f;

    // Haze takes the colour of the sky at the horizon; it's thickest at its base and thins out upwards.
    float HazeDistance = 620;  // metres at which haze hides two thirds of a thing
    float HazeBase = 0;        // height in the world
    float HazeHeight = 60;     // metres until it is two thirds thinner

    float Exposure = 1.25f;

    bool operator==(const Atmosphere&) const = default;

    static void Describe(auto& type) {
        type.Field("SkyTop", &Atmosphere::SkyTop);
        type.Field("SkyMiddle", &Atmosphere::SkyMiddle);
        type.Field("Horizon", &Atmosphere::Horizon);
        type.Field("SunGlow", &Atmosphere::SunGlow);
        type.Field("SunSize", &Atmosphere::SunSize);
        type.Field("Clouds", &Atmosphere::Clouds);
        type.Field("CloudColor", &Atmosphere::CloudColor);
        type.Field("Stars", &Atmosphere::Stars);
        type.Field("Aurora", &Atmosphere::Aurora);
        type.Field("Lamps", &Atmosphere::Lamps);
        type.Field("AmbientTop", &Atmosphere::AmbientTop);
        type.Field("AmbientBottom", &Atmosphere::AmbientBottom);
        type.Field("AmbientIntensity", &Atmosphere::AmbientIntensity);
        type.Field("HazeDistance", &Atmosphere::HazeDistance);
        type.Field("HazeBase", &Atmosphere::HazeBase);
        type.Field("HazeHeight", &Atmosphere::HazeHeight);
        type.Field("Exposure", &Atmosphere::Exposure);
    }
};

// Gives the scene its atmosphere. When several are enabled, the one that was enabled last counts. Values may change at
// any time.
class Environment : public Listed<Environment> {
public:
    Atmosphere Air;

    // The atmosphere that counts now. When the scene has none, this is an Atmosphere with its default values, which are
    // those of an evening.
    static const Atmosphere& Current();

    static void Describe(auto& type) { type.Field("Air", &Environment::Air); }
};

}  // namespace engine
