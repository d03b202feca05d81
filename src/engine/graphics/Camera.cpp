/*
 * Turns a camera's settings and its object's place into matrices, and maps points between world
 * and screen. PixelArea gives the rectangle that Projection takes its aspect from; WorldToScreen
 * and ScreenToRay use both, so they agree with each other. Nothing is cached: a changed field or
 * window size counts at the next call.
 */
#include "engine/graphics/Camera.h"

#include <algorithm>

#include "engine/graphics/Window.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Camera> registered("Camera");

static constexpr float PhoneAspect = 16 / 9.0f;

Camera* Camera::Main() {
    Camera* first = nullptr;
    // Of cameras with equal Depth, the first in the list wins.
    for (Camera* camera : Active())
        if (!camera->Target && (!first || camera->Depth < first->Depth)) first = camera;
    return first;
}

Rectangle Camera::PixelArea() const {
    const Vector2 size =
        Target ? Vector2{static_cast<float>(Target->Width()), static_cast<float>(Target->Height())} : Window::Size();
    return {Viewport.X * size.X, Viewport.Y * size.Y, Viewport.Width * size.X, Viewport.Height * size.Y};
}

Matrix4 Camera::View() const {
    // The scale is left at one, so a scaled object doesn't distort the picture.
    return Matrix4::Transform(Owner().Position(), Owner().Rotation(), Vector3::One).Inverse();
}

Matrix4 Camera::Projection() const {
    const Rectangle area = PixelArea();
    const float aspect = area.Width / std::max(area.Height, 1.0f);
    Matrix4 projection;
    auto& m = projection.M;
    if (Orthographic) {
        m[1].Y = 1 / OrthographicSize;
        m[0].X = m[1].Y / aspect;
        m[2].Z = 2 / (Far - Near);
        m[3].Z = -(Far + Near) / (Far - Near);
    } else {
        // A window narrower than a phone's screen shows as much to the sides as the phone, and more above and below.
        const float zoom = Target ? 1 : std::min(aspect / PhoneAspect, 1.0f);
        // At an aspect of 4:3, zoom is 0.75 and m[0].X gets 0.5625 / tan, the same as at 16:9.
        m[1].Y = zoom / std::tan(FieldOfView * DegreesToRadians / 2);
        m[0].X = m[1].Y / aspect;
        // W becomes the distance along z. After the division by it, Near lands at -1 and Far at 1.
        m[2] = {0, 0, (Far + Near) / (Far - Near), 1};
        m[3] = {0, 0, -2 * Far * Near / (Far - Near), 0};
    }
    return projection;
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    // With perspective, a point behind the camera has a negative W, which mirrors its place on the
    // screen. Check z before using X and Y.
    const Vector3 seen = View().Point(point);
    const Vector4 clip = Projection() * Vector4{seen.X, seen.Y, seen.Z, 1};
    // A point in the camera's own plane has a W of 0, and no place on the screen. A tiny W puts the point far outside.
    const float w = std::abs(clip.W) < 1e-5f ? 1e-5f : clip.W;
    const Rectangle area = PixelArea();
    return {area.X + (clip.X / w * 0.5f + 0.5f) * area.Width, area.Y + (clip.Y / w * 0.5f + 0.5f) * area.Height,
            seen.Z};
}

Ray Camera::ScreenToRay(Vector2 point) const {
    const Rectangle area = PixelArea();
    const float x = (point.X - area.X) / area.Width * 2 - 1, y = (point.Y - area.Y) / area.Height * 2 - 1;
    const Matrix4 projection = Projection();
    // Undoes the projection's scaling: with perspective this is the offset at a distance of 1,
    // otherwise the offset in the camera's plane.
    const Vector3 side{x / projection.M[0].X, y / projection.M[1].Y, 0};
    const Quaternion rotation = Owner().Rotation();
    if (Orthographic) return {Owner().Position() + rotation * side, rotation * Vector3::Forward};
    return {Owner().Position(), Normalized(rotation * (side + Vector3::Forward))};
}

}  // namespace engine
