/*
 * Draws small scenes and checks their pixels, and checks cameras, textures, particles and skid
 * marks by their numbers. One fixture needs just the World; the other also needs a window, and
 * gives a test a camera at the origin that looks along z into a picture of 64 by 64 pixels. Asking
 * for a pixel runs a frame first, so a change to the scene shows in the next answer and game time
 * moves on by 1/60 s. Tests that set the camera's target to null draw into the window and read a
 * saved file or the frame's counters instead.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Headlights.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shapes.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/Window.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/graphics/effects/SkidStrips.h"
#include "engine/graphics/effects/SpriteRenderer.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Veil.h"

using namespace engine;

namespace {

class Rendering : public testing::Test {
protected:
    void TearDown() override { World::Instance().Clear(); }

    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(1 / 60.0f);
    }
};

// For tests that look at pixels. They need a window and OpenGL.
class Drawing : public Rendering {
protected:
    // The 0 lets a video driver that is already set in the environment win. The window stays open
    // from test to test, so it is opened only when there is none. Without OpenGL the test is
    // skipped, not failed.
    void SetUp() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        if (!Window::IsOpen() && !Window::Open({.Width = 320, .Height = 180, .WaitsForScreen = false}))
            GTEST_SKIP() << "no OpenGL here";
        _picture = Texture::CreateTarget(64, 64);
        Camera& camera = Object::Create("Camera").Add<Camera>();
        camera.Clear = Camera::Background::Color;
        camera.ClearColor = {0, 0, 0, 1};
        camera.Target = _picture;
        _camera = &camera;
    }

    // All boxes share one mesh, but each call makes a new material, so a colour or blending set on
    // one box leaves the others alone. The cube's sides are 1 m, which makes a local scale its
    // size in metres.
    MeshRenderer& Box(Vector3 position, Color color, const char* shader = "glow") {
        static const auto mesh = std::make_shared<const Mesh>(MakeBox({1, 1, 1}));
        Object& object = Object::Create("Box");
        object.SetPosition(position);
        MeshRenderer& shown = object.Add<MeshRenderer>();
        shown.SetMesh(mesh);
        const std::shared_ptr<Material> look = Material::Create(shader);
        look->SetColor(color);
        shown.SetMaterial(look);
        return shown;
    }

    // ReadBack has to come between the frame and GetPixel, to fetch what was drawn. Row 0 is the
    // bottom one, as y points up in the picture.
    Color PixelAt(int x, int y) {
        RunFrames(1);
        _picture->ReadBack();
        return _picture->GetPixel(x, y);
    }
    Color Middle() { return PixelAt(32, 32); }

    std::shared_ptr<Texture> _picture;
    Camera* _camera = nullptr;
};

TEST_F(Drawing, BlurredPicturesFillTheWholeWindow) {
    _camera->Target = nullptr;
    PostEffects& effects = _camera->Owner().Add<PostEffects>();
    Canvas& canvas = Object::Create("Page").Add<Canvas>();
    Object::Create("Shade", &canvas.Owner()).Add<Veil>();
    const Vector3 box{2, 1, 5};
    Box(box, {1, 0, 0, 1});
    const std::filesystem::path file = Files::Data() / "window.png";
    for (const bool isVeiled : {false, true}) {
        // The first frame is black, the second one blue. What the second one doesn't fill stays dark.
        _camera->ClearColor = {0, 0, 0, 1};
        RunFrames(1);
        _camera->ClearColor = {0, 0, 1, 1};
        effects.Rush = 1;  // blurs the sides of the picture; the veil blurs all of it
        canvas.SetEnabled(isVeiled);
        RunFrames(1);
        ASSERT_TRUE(Renderer::SavePicture(file));
        const auto seen = Texture::FromPng(*Files::Read(file));
        const Vector3 at = _camera->WorldToScreen(box);
        EXPECT_GT(seen->GetPixel(static_cast<int>(at.X), static_cast<int>(at.Y)).R, 0.6f) << isVeiled;
        // The lowest byte is red and the third one blue. The blue background and the red box are
        // each bright in one of them, so a sum under 100 marks a pixel that the second frame left
        // unfilled.
        const auto isDark = [](std::uint32_t pixel) { return (pixel & 0xff) + (pixel >> 16 & 0xff) < 100; };
        EXPECT_EQ(std::ranges::count_if(seen->GetPixels(), isDark), 0) << isVeiled;
        const std::shared_ptr<Texture> soft = Renderer::SoftView();
        constexpr int Coarseness = 4;  // pixels of the window for each of the soft view
        soft->ReadBack();
        EXPECT_GT(soft->GetPixel(static_cast<int>(at.X) / Coarseness, static_cast<int>(at.Y) / Coarseness).R, 0.6f)
            << isVeiled;
        EXPECT_EQ(std::ranges::count_if(soft->GetPixels(), isDark), 0) << isVeiled;
    }
}

TEST_F(Drawing, EffectsThatAreSwitchedOffStillSmoothEdges) {
    _camera->Target = nullptr;
    Box({0, 0, 5}, {1, 1, 1, 1}).Owner().SetRotation(Quaternion::Euler(0, 0, 20));
    const auto greyPixels = [] {
        const std::filesystem::path file = Files::Data() / "window.png";
        RunFrames(1);
        Renderer::SavePicture(file);
        const auto isGrey = [](std::uint32_t pixel) { return (pixel & 0xff) > 20 && (pixel & 0xff) < 200; };
        return std::ranges::count_if(Texture::FromPng(*Files::Read(file))->GetPixels(), isGrey);
    };
    EXPECT_EQ(greyPixels(), 0) << "without effects, edges are jagged";
    // The component brings the smoothing by being there, even when it is disabled.
    _camera->Owner().Add<PostEffects>().SetEnabled(false);
    EXPECT_GT(greyPixels(), 40);
}

// An edge that is nearly level shows as a stair with long steps. Only pixels between black and white hide them.
TEST_F(Drawing, FineEdgesHideTheStepsOfAnEdge) {
    Box({0, 0, 5}, {1, 1, 1, 1}).Owner().SetRotation(Quaternion::Euler(0, 0, 4));
    const auto shades = [this] {
        RunFrames(1);
        _picture->ReadBack();
        return std::set<std::uint32_t>(_picture->GetPixels().begin(), _picture->GetPixels().end()).size();
    };
    // Two shades are plain black and white. Four or more mean that at least two greys lie along
    // the edge.
    EXPECT_EQ(shades(), 2u);
    _camera->FineEdges = true;
    EXPECT_GE(shades(), 4u);
    EXPECT_EQ(PixelAt(2, 2), (Color{0, 0, 0, 1}));
}

TEST_F(Drawing, ShowsWhatStandsInFrontOfTheCamera) {
    Box({0, 0, 5}, {1, 0, 0, 1});
    const Color seen = Middle();
    EXPECT_GT(seen.R, 0.7f);
    EXPECT_LT(seen.G, 0.5f);
    EXPECT_EQ(PixelAt(2, 2), (Color{0, 0, 0, 1}));
}

TEST_F(Drawing, AnotherWindowShowsTheSame) {
    Box({0, 0, 5}, {1, 0, 0, 1});
    const Color before = Middle();
    // Meshes, shaders and the picture have to come back in the new window, and a frame without any
    // window must get by.
    Window::Close();
    RunFrames(1);
    ASSERT_TRUE(Window::Open({.Width = 640, .Height = 360, .WaitsForScreen = false}));
    EXPECT_EQ(Window::Size(), (Vector2{640, 360}));
    EXPECT_EQ(Middle(), before);
    EXPECT_GT(before.R, 0.7f);
    // Later tests go on using the open window, so it gets the size from SetUp back.
    Window::Resize(320, 180);
}

TEST_F(Drawing, LeftHandedAxesAndClockwiseFronts) {
    Box({1, 1, 4}, {0, 1, 0, 1});
    // Pixel 18 is the mirror image of 46, so a picture that is flipped sideways or upside down
    // fails.
    EXPECT_GT(PixelAt(46, 46).G, 0.7f) << "x is right and y is up";
    EXPECT_EQ(PixelAt(18, 18).G, 0);
}

TEST_F(Drawing, NearThingsHideFarOnes) {
    Box({0, 0, 8}, {0, 1, 0, 1});
    Box({0, 0, 4}, {1, 0, 0, 1});
    EXPECT_GT(Middle().R, Middle().G);
}

TEST_F(Drawing, ThingsMayMoveHideAndFade) {
    MeshRenderer& box = Box({0, 0, 5}, {1, 1, 1, 1});
    EXPECT_GT(Middle().R, 0.7f);
    // Over black, the red of a white box is about its opacity. The list ends with 1, so that the
    // box is visible again for the checks below.
    for (const float opacity : {0.25f, 0.0f, 1.0f}) {
        box.Opacity = opacity;
        EXPECT_NEAR(Middle().R, opacity, 0.1f);
    }
    box.Owner().SetPosition({5, 0, 5});
    EXPECT_EQ(Middle().R, 0);
    box.Owner().SetPosition({0, 0, 5});
    EXPECT_GT(Middle().R, 0.7f);
    constexpr int UnseenLayer = 6;
    _camera->Layers = ~(1u << UnseenLayer);
    box.Owner().SetLayer(UnseenLayer);
    EXPECT_EQ(Middle().R, 0);
    // Back in a layer that the camera draws, so that the next black pixel can come only from
    // SetActive.
    box.Owner().SetLayer(0);
    box.Owner().SetActive(false);
    EXPECT_EQ(Middle().R, 0);
}

TEST_F(Drawing, AGlassPaneFadesTogetherWithTheSeatBehindIt) {
    MeshRenderer& seat = Box({0, 0, 5}, {1, 1, 1, 1});
    MeshRenderer& pane = Box({0, 0, 3}, {0, 0, 0, 0.25f}, "glass");
    // With premultiplied colours, the pane's black adds no light, and its alpha of 0.25 takes away
    // a quarter of what is behind it.
    pane.GetMaterial()->SetBlending(Blend::Premultiplied);
    const float whole = Middle().R;
    EXPECT_GT(whole, 0.5f);
    // The values next to 1 and 0 would show a jump where a fade begins or ends.
    for (const float opacity : {0.99f, 0.5f, 0.01f}) {
        seat.Opacity = pane.Opacity = opacity;
        EXPECT_NEAR(Middle().R, whole * opacity, 0.1f) << opacity;
    }
}

// Only lamps glow. If pale boards and trees in a low sun glowed, too, they would look like lamps.
TEST_F(Drawing, NoMattThingIsBrightEnoughToGlow) {
    const float glowFrom = PostEffects().GlowFrom;
    // The light meets the face that the camera sees head-on, which is the brightest case for this
    // sun.
    Object::Create("Sun").Add<Light>().Intensity = 3;  // shines straight ahead
    const MeshRenderer& board = Box({0, 0, 5}, {1, 1, 1, 1}, "surface");
    EXPECT_GT(Middle().R, 0.9f);
    EXPECT_LE(Middle().R, glowFrom);
    // The lamp takes the same place, so the board must be gone before the next frame. The
    // reference must not be used after this.
    board.Owner().DestroyNow();
    Box({0, 0, 5}, {1, 1, 1, 1}, "glow");
    EXPECT_GT(Middle().R, glowFrom) << "a lamp";
}

TEST_F(Drawing, ThingsThrowShadows) {
    Object& sun = Object::Create("Sun");
    sun.SetRotation(Quaternion::Euler(90, 0, 0));
    sun.Add<Light>();
    // From 3 m up, a view tilted down by 27 degrees meets the ground after 3 / tan 27 = 5.9 m, so
    // the middle pixel shows the ground near the origin, right under the roof.
    _camera->Owner().SetPlace({0, 3, -6}, Quaternion::Euler(27, 0, 0));
    MeshRenderer& ground = Box({0, -0.5f, 0}, {1, 1, 1, 1}, "surface");
    ground.Owner().SetLocalScale({20, 1, 20});
    const float lit = Middle().R;
    MeshRenderer& roof = Box({0, 8, 0}, {1, 1, 1, 1}, "surface");
    roof.Owner().SetLocalScale({4, 1, 4});
    EXPECT_LT(Middle().R, lit - 0.1f);
    roof.Opacity = 0;
    EXPECT_NEAR(Middle().R, lit, 0.02f) << "an invisible roof throws no shadow";
    roof.Opacity = 1;
    // At x = 12 the roof spans 10 to 14, so light from straight above reaches the origin again.
    roof.Owner().SetPosition({12, 8, 0});
    EXPECT_NEAR(Middle().R, lit, 0.02f) << "the shadow has moved away with the roof";
}

TEST_F(Drawing, OfAWideMeshOnlyWhatIsInViewIsDrawn) {
    auto row = std::make_shared<Mesh>();
    for (int i = -200; i < 200; ++i)
        row->Append(MakeBox({1, 1, 1}), Matrix4::Transform({0, 0, static_cast<float>(i)}, {}, Vector3::One));
    row->MergeParts();
    MeshRenderer& wall = Box({0, 0, 20}, {1, 0, 0, 1});
    wall.SetMesh(row);
    // The row runs along z in the mesh. The turn lays it along x, across the view and 20 m away,
    // so that it sticks out far beyond both sides of the picture.
    wall.Owner().SetRotation(Quaternion::Euler(0, 90, 0));
    const int allTriangles = static_cast<int>(row->Indices.size()) / 3;
    for (const float along : {-170.0f, 0.0f, 93.0f}) {
        _camera->Owner().SetPosition({along, 0, 0});
        for (int x = 0; x < 64; x += 9) EXPECT_GT(PixelAt(x, 32).R, 0.7f) << along << " " << x;
        EXPECT_LT(Renderer::LastFrame().Triangles, allTriangles / 5) << along;
    }
}

// What is over 80 m away is drawn with less detail.
TEST_F(Drawing, FarThingsKeepTheColourThatTheyHaveNearby) {
    for (const char* shader : {"surface", "ground"}) {
        MeshRenderer& wall = Box({0, 0, 0.5f}, {0.8f, 0.5f, 0.3f, 1}, shader);
        wall.Owner().SetLocalScale({30, 30, 1});
        // The wall's centre is at 0.5 and it is 1 m thick, so its front is at z = 0. The camera
        // thus stands 79.9 m and then 80.1 m away, just on either side of the limit.
        _camera->Owner().SetPosition({0, 0, -79.9f});
        const Color near = Middle();
        _camera->Owner().SetPosition({0, 0, -80.1f});
        const Color far = Middle();
        // Two pictures that are both grey or black would match as well; this rules them out.
        EXPECT_GT(far.R, far.B + 0.2f) << shader;
        for (const auto part : {&Color::R, &Color::G, &Color::B}) EXPECT_NEAR(far.*part, near.*part, 0.01f) << shader;
        wall.Owner().DestroyNow();
    }
}

TEST_F(Drawing, HeadlightsLightRoadAndLandAhead) {
    Object::Create("Night").Add<Environment>().Air.Lamps = {1, 1, 1, 1};  // headlights shine white
    _camera->Owner().SetPlace({0, 3, -6}, Quaternion::Euler(27, 0, 0));
    Object& car = Object::Create("Car");
    car.SetPosition({0, 0.5f, -10});
    Headlights& lamps = car.Add<Headlights>();
    for (const char* shader : {"road", "road-wet", "road-littered", "ground"}) {
        MeshRenderer& ground = Box({0, -0.5f, 0}, {0.3f, 0.3f, 0.3f, 1}, shader);
        ground.Owner().SetLocalScale({20, 1, 20});
        // The same ground is measured without and with the lamps, so the gain can come only from
        // them. The middle pixel shows ground about 10 m ahead of the car.
        lamps.SetEnabled(false);
        const float dark = Middle().R;
        lamps.SetEnabled(true);
        EXPECT_GT(dark, 0.1f) << shader;
        EXPECT_GT(Middle().R, dark + 0.1f) << shader;
        ground.Owner().DestroyNow();
    }
}

// Arguments of SkidStrips::Add.
constexpr float FullyDark = 1;
// Given as the number of the earlier piece, it makes Add begin a mark of its own. Add also returns
// it when it makes no piece.
constexpr int NewMark = -1;

TEST_F(Drawing, SkidMarksAndSpritesCoverTheGround) {
    _camera->Owner().SetPlace({0, 4, 0}, Quaternion::Euler(90, 0, 0));
    Box({0, -0.5f, 0}, {1, 1, 1, 1}).Owner().SetLocalScale({20, 1, 20});
    const float clean = Middle().R;
    SkidStrips& strips = Object::Create("Skids").Add<SkidStrips>();
    strips.Width = 1;
    int last = NewMark;
    // The camera looks straight down, with z pointing up in the picture, so the mark runs through
    // the middle. Passing the number from one Add to the next joins the pieces.
    for (const float z : {-6.0f, -2.0f, 0.0f, 2.0f}) last = strips.Add({0, 0, z}, Vector3::Up, FullyDark, last);
    EXPECT_LT(Middle().R, clean * 0.6f);
    EXPECT_NEAR(PixelAt(2, 32).R, clean, 0.02f);
    const float dark = Middle().R;
    strips.End(last);
    EXPECT_GT(Middle().R, dark + 0.05f) << "the last piece of the mark fades out";

    Object& sign = Object::Create("Sign");
    sign.SetPlace({0, 1, 0}, Quaternion::Euler(90, 0, 0));
    sign.Add<SpriteRenderer>().Tint = {0, 1, 0, 1};
    const Color seen = Middle();
    EXPECT_EQ(seen.R, 0);
    EXPECT_GT(seen.G, 0.95f);
}

TEST_F(Drawing, EqualThingsAreDrawnByOneCallAndUploadedOnce) {
    _camera->Target = nullptr;  // draws into the window, as in the game
    const std::shared_ptr<Material> look = Material::Create();
    // The material that Box made is replaced by a shared one, because the boxes can go into one
    // call only if mesh and material are the same.
    for (int i = 0; i < 50; ++i) Box({static_cast<float>(i % 7) - 3, 0, 9}, {}).SetMaterial(look);
    // The first frame may still upload things; the second one, which is counted, must not.
    RunFrames(2);
    EXPECT_EQ(Renderer::LastFrame().DrawCalls, 1);
    EXPECT_EQ(Renderer::LastFrame().Objects, 50);
    EXPECT_EQ(Renderer::LastFrame().UploadedBytes, 0u);
}

TEST_F(Rendering, ScreenAndWorldMatch) {
    Camera& camera = Object::Create("Camera").Add<Camera>();
    camera.Owner().SetPlace({3, 4, 5}, Quaternion::Euler(20, 130, 5));
    for (const bool orthographic : {false, true}) {
        camera.Orthographic = orthographic;
        for (const Vector3 screen : {Vector3{640, 360, 10}, Vector3{10, 700, 3}, Vector3{1200, 50, 80}}) {
            const Ray ray = camera.ScreenToRay({screen.X, screen.Y});
            // screen.Z is a depth along the camera's view, not along the ray. Dividing by the
            // cosine between the two gives the way along the ray: at 60 degrees, a depth of 10
            // takes 20.
            const float reach = screen.Z / Dot(ray.Direction, camera.Owner().Forward());
            const Vector3 back = camera.WorldToScreen(ray.Origin + ray.Direction * reach);
            EXPECT_NEAR(Distance(back, screen), 0, 0.05f);
        }
    }
    camera.Orthographic = false;
    const Vector2 middle = Window::Size() * 0.5f;
    const Vector3 ahead = camera.Owner().Position() + camera.Owner().Forward() * 7.0f;
    EXPECT_NEAR(Distance(camera.WorldToScreen(ahead), {middle.X, middle.Y, 7}), 0, 0.02f);
    EXPECT_LT(camera.WorldToScreen(camera.Owner().Position() - camera.Owner().Forward()).Z, 0);
}

TEST_F(Rendering, TexturesSurviveThePng) {
    const std::shared_ptr<Texture> texture = Texture::Create(3, 2);
    texture->SetPixel(0, 0, {1, 0, 0, 1});
    texture->SetPixel(2, 1, {0, 0, 1, 0.2f});
    const std::shared_ptr<Texture> read = Texture::FromPng(texture->ToPng());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetPixels(), texture->GetPixels());
    EXPECT_FALSE(Texture::FromPng("no picture"));
    // The first 50 bytes hold the whole PNG signature and header, 8 + 25 bytes, and break off
    // later. The size can be read, then, but not the pixels.
    EXPECT_FALSE(Texture::FromPng(texture->ToPng().substr(0, 50)));
}

TEST_F(Rendering, ParticlesLiveAndDie) {
    Particles& smoke = Object::Create("Smoke").Add<Particles>();
    smoke.Settings.Rate = 60;
    smoke.Settings.Life = {0.5f, 0.5f};
    RunFrames(60);
    // 60 a second that live for half a second make 30 at a time. The 31 frames below are just
    // longer than that life, so the last particle is gone by then.
    EXPECT_NEAR(static_cast<double>(smoke.Alive().size()), 30, 2);
    smoke.IsEmitting = false;
    RunFrames(31);
    EXPECT_TRUE(smoke.Alive().empty());
    EXPECT_TRUE(smoke.IsPlaying()) << "it goes on playing until Stop";
    smoke.Stop();
    EXPECT_FALSE(smoke.IsPlaying());
    smoke.Settings.MaximumCount = 10;
    smoke.Emit(50);
    EXPECT_EQ(smoke.Alive().size(), 10u);
}

TEST_F(Rendering, FlamesAreOneJetHoweverTheirPipeMoves) {
    Particles& flame = Object::Create("Flame").Add<Particles>();
    flame.Settings.Rate = 600;
    flame.Settings.Life = {0.2f, 0.2f};
    flame.Settings.Speed = {10, 10};
    flame.Settings.Spread = 0;
    flame.Settings.IsCarried = true;
    Object& pipe = flame.Owner();
    for (int i = 0; i < 40; ++i) {
        // The pipe moves in jerks, like that of a car that drives, turns and falls.
        pipe.SetPosition(pipe.Position() + Vector3{0, i % 3 ? -0.4f : 0.0f, 1.5f * static_cast<float>(i % 2)});
        pipe.SetRotation(Quaternion::Euler(0, static_cast<float>(i * 5), 0));
        // A long frame of 1/15 s has to send out 40 particles at once. They must be spread over
        // the 0.67 m that the jet covers in that time, or the check for gaps fails.
        World::Instance().Frame(i % 4 ? 1 / 60.0f : 1 / 15.0f);
    }
    std::vector<float> along;
    for (const Particle& particle : flame.Alive()) {
        // Measured from where the pipe is now, because carried particles have to follow its moves
        // and turns.
        const Vector3 place = pipe.ToLocal(particle.Position);
        EXPECT_NEAR(Length(Vector3{place.X, place.Y, 0}), 0, 0.01f) << "a particle beside the jet";
        along.push_back(place.Z);
    }
    ASSERT_GT(along.size(), 100u);
    std::sort(along.begin(), along.end());
    EXPECT_LT(along.front(), 0.1f);
    EXPECT_GT(along.back(), 1.9f) << "after 0.2 s at 10 m/s";
    for (std::size_t i = 1; i < along.size(); ++i) EXPECT_LT(along[i] - along[i - 1], 0.1f) << "a gap in the jet";
    flame.GoOut(0.05f);
    // Four frames take 0.067 s, a little more than the 0.05 s that the flame is given.
    RunFrames(4);
    EXPECT_TRUE(flame.Alive().empty());
}

// The object that smoke mustn't hide is a ball of radius 1 around the origin.
TEST_F(Rendering, SmokeIsThinOnlyInFrontOfTheObjectThatItSpares) {
    // The line from this eye to the ball's centre is at height 0.8 where z = -2, close to the
    // first point at 0.5. Where z = -3 it is at 1.2, 2 m above the third point.
    const Vector3 eye{0, 2, -5};
    EXPECT_LT(Particles::KeptOpacity(eye, {0, 0.5f, -2}), 0.05f) << "in front of the object";
    EXPECT_EQ(Particles::KeptOpacity(eye, {2, 0, -1}), 1) << "beside the object";
    EXPECT_EQ(Particles::KeptOpacity(eye, {0, -0.8f, -3}), 1) << "below the line of sight to the object";
}

// Close to the camera, paper is drawn smaller than it is.
TEST_F(Drawing, NoSheetOfPaperFillsThePicture) {
    Particles& confetti = Object::Create("Confetti").Add<Particles>();
    confetti.Settings.IsPaper = true;
    confetti.Settings.Speed = {0, 0};
    confetti.Settings.Size = {0.16f, 0.16f};
    confetti.Settings.Lit = 0;
    confetti.Owner().SetPosition({0, 0, 0.3f});
    confetti.Emit(1);
    EXPECT_GT(Middle().R, 0.2f);
    const auto isSeen = [](std::uint32_t pixel) { return (pixel & 0xff) > 50; };
    // Reads the picture that Middle has just fetched. Fewer than 30 of its 4096 pixels may light
    // up, though the middle one must.
    EXPECT_LT(std::ranges::count_if(_picture->GetPixels(), isSeen), 30);
}

TEST_F(Rendering, ASkidMarkGoesOnFromItsLastPiece) {
    SkidStrips& strips = Object::Create("Skids").Add<SkidStrips>();
    strips.MaximumCount = 8;
    EXPECT_EQ(strips.Add({}, Vector3::Up, 0, NewMark), NewMark) << "no slip, no mark";
    int last = strips.Add({}, Vector3::Up, FullyDark, NewMark);
    EXPECT_EQ(last, 0);
    EXPECT_EQ(strips.Add({0, 0, 0.05f}, Vector3::Up, FullyDark, last), last)
        << "the wheel has hardly moved: no new piece";
    // Only 8 pieces are kept, but their numbers go on counting: the first is 0, and 19 more lead
    // to 19.
    for (int i = 1; i < 20; ++i) last = strips.Add({0, 0, static_cast<float>(i)}, Vector3::Up, FullyDark, last);
    EXPECT_EQ(last, 19) << "the numbers go on while new pieces replace the oldest ones";
}

TEST_F(Drawing, SkidMarksOfTwoWheelsAreNeverJoined) {
    _camera->Owner().SetPlace({0, 4, 0}, Quaternion::Euler(90, 0, 0));
    Box({0, -0.5f, 0}, {1, 1, 1, 1}).Owner().SetLocalScale({20, 1, 20});
    const float clean = Middle().R;
    SkidStrips& strips = Object::Create("Skids").Add<SkidStrips>();
    strips.MaximumCount = 8;
    // One wheel spins on the spot. Meanwhile another one drives so far that its marks replace all older ones. Then the
    // first one drives on. Both are outside the picture, one above it and one below. Only a mark that joins the two
    // would cross the picture.
    const int standing = strips.Add({0, 0, 8}, Vector3::Up, FullyDark, NewMark);
    int driving = NewMark;
    for (int i = 0; i < 12; ++i)
        driving = strips.Add({static_cast<float>(i - 7), 0, -8}, Vector3::Up, FullyDark, driving);
    // The twelve pieces of the other wheel have pushed the first one out of the store of 8, so
    // standing names a piece that is gone. Add must begin a new mark here rather than join
    // whatever took its place.
    strips.Add({0, 0, 9}, Vector3::Up, FullyDark, standing);
    // Row 32 shows z = 0, which a mark from z = -8 to z = 9 would have to cross.
    for (int x = 0; x < 64; x += 2) EXPECT_NEAR(PixelAt(x, 32).R, clean, 0.02f) << x;
}

}  // namespace
