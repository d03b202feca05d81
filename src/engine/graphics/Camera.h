#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Listed.h"

namespace engine {

struct Ray {
    Vector3 Origin, Direction;
};

// Draws what stands in front of its object, along z.
class Camera : public Listed<Camera> {
public:
    enum class Background { Sky, Color, Keep };  // Keep: draws over what cameras before it drew
    friend std::span<const std::string_view> NamesOf(Background) {
        static constexpr std::string_view names[] = {"Sky", "Color", "Keep"};
        return names;
    }

    float FieldOfView = 55;  // top to bottom, in degrees
    bool Orthographic = false;
    float OrthographicSize = 5;         // half the height that is seen, in metres
    float Near = 0.2f, Far = 1200;      // metres; nothing nearer or farther is drawn
    int Depth = 0;                      // the camera with the lowest Depth draws first
    std::uint32_t Layers = 0xffffffff;  // a bit for each layer that shows
    Background Clear = Background::Sky;
    Color ClearColor{0.1f, 0.12f, 0.16f, 1};  // shows where nothing is drawn, when Clear is Color
    Rectangle Viewport{0, 0, 1, 1};           // the part of the picture that the camera fills: here all of it
    // The texture that the camera draws into. When it is null, the camera draws into the window. With a ClearColor
    // whose alpha is 0, the texture is see-through where nothing is drawn.
    std::shared_ptr<Texture> Target;
    // Smooths the jagged edges of what is drawn. This takes more work, so it is meant for pictures that stand still. It
    // works only with a Target, or with a PostEffects component beside the camera. The Viewport must be the whole
    // picture.
    bool FineEdges = false;

    // Screen points are in pixels from the bottom left; z is the distance along the camera's view (negative behind it).
    Vector3 WorldToScreen(Vector3 point) const;
    Ray ScreenToRay(Vector2 point) const;

    Matrix4 View() const;
    Matrix4 Projection() const;
    // The part of the picture that the camera fills, in pixels.
    Rectangle PixelArea() const;

    // Of the active cameras that draw into the window, the one with the lowest Depth; null when there is none.
    static Camera* Main();

    static void Describe(auto& type) {
        type.Field("FieldOfView", &Camera::FieldOfView);
        type.Field("Orthographic", &Camera::Orthographic);
        type.Field("OrthographicSize", &Camera::OrthographicSize);
        type.Field("Near", &Camera::Near);
        type.Field("Far", &Camera::Far);
        type.Field("Depth", &Camera::Depth);
        type.Field("Layers", &Camera::Layers);
        type.Field("Clear", &Camera::Clear);
        type.Field("ClearColor", &Camera::ClearColor);
        type.Field("FineEdges", &Camera::FineEdges);
    }
};

}  // namespace engine
