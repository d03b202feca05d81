#include "engine/graphics/FrameValues.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Headlights.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Object.h"

// The shaders reckon with light, which adds up. A colour on the screen is about the square root of its light. Only the
// colours of the sky and the haze stay as the screen shows them: the shaders blend them in at the end.
namespace engine {

Vector3 LinearOf(Color color) { return {color.R * color.R, color.G * color.G, color.B * color.B}; }

// A screen shows no more than 1 of each colour. All three are dimmed by the same factor, so that even the brightest
// light keeps its hue.
Color OnScreen(Vector3 light) {
    const float most = std::max({light.X, light.Y, light.Z});
    const float factor = 1 / std::sqrt(1 + most * most);
    const auto onScreen = [factor](float part) { return std::min(std::sqrt(part * factor), 1.0f); };
    return {onScreen(light.X), onScreen(light.Y), onScreen(light.Z), 1};
}

Vector3 DirectionToSun() {
    const Light* sun = Light::Sun();
    return sun ? -sun->Owner().Forward() : Normalized(Vector3{-0.45f, 0.7f, -0.55f});
}

static Vector4 With(Vector3 v, float w) { return {v.X, v.Y, v.Z, w}; }
static Vector4 With(Color c, float w) { return {c.R, c.G, c.B, w}; }

// Keeps the sky a little darker than PostEffects::GlowFrom. So the sun and lamps can glow, but the sky doesn't.
static constexpr float skyBrightness = 0.93f;

// The rate at which something fades with distance or height: after x metres, the shaders leave exp2(-x * rate) of it.
// With the returned rate, about a third is left after `metres`.
static float FadeRate(float metres) { return 1.44f / std::max(metres, 1.0f); }

// Some values carry a number in their fourth part: frame.glsl names it.
FrameValues FrameValues::Of(const Camera& camera, const Atmosphere& air, const Matrix4& shadowFromWorld) {
    const Light* sun = Light::Sun();
    const bool hasShadows = sun && sun->CastsShadows;
    const Vector3 sunLight = sun ? LinearOf(sun->Color) * sun->Intensity : Vector3{1.6f, 1.55f, 1.45f};
    const float ambient = air.AmbientIntensity * air.Exposure;
    FrameValues values;
    values.ViewProjection = camera.Projection() * camera.View();
    values.ShadowFromWorld = shadowFromWorld;
    // The clock of moving water and the like. It begins anew each hour: a large float has no small fractions.
    const auto seconds = static_cast<float>(std::fmod(Time::Now(), 3600.0));
    values.Eye = With(camera.Owner().Position(), seconds);
    // The share of the sun that reaches into shadows. Without shadows it doesn't matter.
    values.ToSun = With(DirectionToSun(), hasShadows ? 1 - sun->ShadowStrength : 0);
    values.SunLight = With(sunLight * air.Exposure, 0);
    values.AmbientUp = With(LinearOf(air.AmbientTop) * ambient, 0);
    values.AmbientDown = With(LinearOf(air.AmbientBottom) * ambient, 0);
    // The colour of a thing fades in the haze with its distance. The haze itself fades with the height.
    values.Haze = With(air.Horizon * skyBrightness, FadeRate(air.HazeDistance));
    constexpr float GlowAroundSun = 0.45f;  // the same as in sky-paint.glsl, so that the haze glows like the sky
    values.HazeGlow = With(air.SunGlow * GlowAroundSun, air.HazeBase);
    values.Zenith = With(air.SkyTop * skyBrightness, FadeRate(air.HazeHeight));
    values.MiddleSky = With(air.SkyMiddle * skyBrightness, 0);
    const float lampStrength = air.Lamps.A;
    values.LampLight = With(LinearOf(air.Lamps) * (lampStrength * air.Exposure), 0);
    if (lampStrength > 0 && !Headlights::Active().empty()) {
        const Headlights& lamps = *Headlights::Active().back();  // only the headlights that were enabled last shine
        values.BeamFrom = With(lamps.Owner().Position(), lamps.Reach);
        // With a vector of this length, the shaders get a point's distance along the beam as a fraction of the reach.
        values.BeamAlong = With(lamps.Owner().Forward() / lamps.Reach, 0);
    }
    return values;
}

}  // namespace engine
