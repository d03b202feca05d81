#include "trackeditor/show/ModelPicture.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Window.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {

static RegisterComponent<ModelPicture> registered("ModelPicture");

static constexpr int Pixels = 160;  // along each side of a picture
// In metres. The booths stand in a row far below the track, out of sight of its cameras and of each other's.
static constexpr float BoothDepth = -4000, BoothWidth = 500;
static constexpr float LeastRadius = 1;  // metres; a smaller model doesn't fill the picture

struct Photograph {
    std::shared_ptr<Texture> Picture;
    Ref<Object> Booth;  // stands until the photograph has been taken, or until the scene ends
};

static bool ShowsSomething(Texture& picture) {
    return std::ranges::any_of(picture.GetPixels(), [](std::uint32_t pixel) { return pixel >> 24 != 0; });
}

void ModelPicture::Show(const std::string& model, TrackBuilder& theme) {
    static std::map<std::string, Photograph> photographs;
    static int booths = 0;  // how many were ever made
    if (!Window::IsOpen()) return;
    auto& [picture, booth] = photographs[theme.ThemeId + "/" + model];
    // While the booth stands, the photograph is being taken. If the scene ended before that was done, the picture shows
    // nothing, and is taken anew.
    const bool isKnown = picture && (booth || ShowsSomething(*picture));
    if (!isKnown) picture = Texture::CreateTarget(Pixels, Pixels);
    Source = picture;
    if (isKnown) return;

    const std::shared_ptr<const Mesh>& shape = SceneryModel::Get(model, theme).Shape;
    const Quaternion look = Quaternion::Euler(22, -32, 0);
    Bounds seen;  // the model's bounds, measured along the camera's axes
    for (const Vertex& vertex : shape->Vertices) seen.Add(look.Inverse() * vertex.Position);
    const Vector3 middle = seen.Center();
    float radius = LeastRadius;
    for (const Vertex& vertex : shape->Vertices) {
        const Vector3 p = look.Inverse() * vertex.Position - middle;
        radius = std::max(radius, std::hypot(p.X, p.Y));
    }
    booth = &Object::Create("Photo booth");
    booth->SetPosition({static_cast<float>(++booths) * BoothWidth, BoothDepth, 0});
    auto& renderer = booth->Add<MeshRenderer>();
    renderer.SetMesh(shape);
    Object& eye = Object::Create("Eye", booth.Get());
    auto& camera = eye.Add<Camera>();
    camera.Target = picture;
    camera.Depth = -10;  // draws before the cameras that fill the screen
    camera.Clear = Camera::Background::Color;
    camera.ClearColor = {0, 0, 0, 0};
    camera.Orthographic = true;
    camera.OrthographicSize = radius;
    camera.Far = 400;
    eye.SetLocalRotation(look);
    eye.SetLocalPosition(look * (middle - Vector3::Forward * 180));
    // The booth's own routine: it clears the booth away even if the button for the picture has gone.
    renderer.Start(Develop(booth, picture));
}

Routine ModelPicture::Develop(Ref<Object> booth, std::shared_ptr<Texture> picture) {
    // Not every frame is drawn: waits until the picture shows something.
    constexpr int Patience = 600;  // frames
    for (int i = 0; i < Patience; ++i) {
        co_await NextFrame();
        picture->ReadBack();
        if (ShowsSomething(*picture)) break;
    }
    if (booth) booth->Destroy();
}

}  // namespace vexa
