#pragma once

#include "engine/base/Math.h"
#include "engine/graphics/Environment.h"

namespace engine {

class Camera;

// The uniform block `Frame` of content/shaders/frame.glsl, which tells what the fourth part of each value holds.
struct FrameValues {
    Matrix4 ViewProjection;
    Matrix4 ShadowFromWorld;
    Vector4 Eye;
    Vector4 ToSun;
    Vector4 SunLight;
    Vector4 AmbientUp, AmbientDown;
    Vector4 Haze, HazeGlow;
    Vector4 Zenith, MiddleSky;
    Vector4 LampLight, BeamFrom, BeamAlong;

    static FrameValues Of(const Camera& camera, const Atmosphere& air, const Matrix4& shadowFromWorld);
};

// The light that a surface of that colour throws back, in the shaders' linear values.
Vector3 LinearOf(Color color);
// Linear light as a colour on the screen, as `Film` makes it in the shaders.
Color OnScreen(Vector3 light);

Vector3 DirectionToSun();

}  // namespace engine
