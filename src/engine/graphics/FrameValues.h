#pragma once

#include "engine/base/Math.h"
#include "engine/graphics/Environment.h"

namespace engine {

class Camera;

// The uniform block `Frame` of content/shaders/frame.glsl. In some of the vectors, W is a number of its own: frame.glsl
// tells what it means.
struct FrameValues {
    Matrix4 ViewProjection;
    Matrix4 ShadowFromWorld;
    Vector4 Eye;
    Vector4 ToSun;
    Vector4 SunLight;
    Vector4 AmbientUp, AmbientDown;
    Vector4 Haze, HazeGlow;
    Vector4 Zenith, MiddleSky;
    Vector4 LampLight, BeamFrom, BeamAlong;  // of the Headlights that shine

    static FrameValues Of(const Camera& camera, const Atmosphere& air, const Matrix4& shadowFromWorld);
};

// The colour as linear light, with which the shaders reckon.
Vector3 LinearOf(Color color);
// The colour that linear light has on the screen. `Film` in frame.glsl does the same for the shaders, but also turns
// very strong light white.
Color OnScreen(Vector3 light);

Vector3 DirectionToSun();

}  // namespace engine
