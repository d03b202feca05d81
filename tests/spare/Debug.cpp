/*
 * Runs small helper components of the debug and track code in the shared World and checks what
 * they leave behind. A test creates an object, adds the component, fills in the fields it reads,
 * and then steps the world by hand with Frame, so nothing happens between the checks unless the
 * test asks for it. SpareDebug empties the world after each test. The photo test also borrows
 * state of the whole process, namely the window, the input queue and the current folder, and gives
 * it back before it checks the result.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "core/values/TimeUtils.h"
#include "debug/sandbox/SandboxPrefabHolder.h"
#include "engine/base/Files.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/ui/text/Text.h"
#include "spare/debug/SanboxInitializer.h"
#include "spare/debug/ScreenshotAlpha.h"
#include "spare/debug/TimeUtilsTester.h"
#include "spare/track/TrackHackLoader.h"

namespace vexa {
namespace {

constexpr const char* AnyTemplate = "effects/boost-flame";

struct SpareDebug : testing::Test {
    // The world is a singleton that outlives a test, so objects left in it would still be there in
    // the next test's frames.
    ~SpareDebug() override { World::Instance().Clear(); }
};

TEST_F(SpareDebug, AClockShowsHowLongItIsUntilItsMoment) {
    Object& clock = Object::Create("Clock");
    auto& text = clock.Add<Text>();
    // The sum is 2 days, 3 hours, 1 minute and 30 seconds. The odd 30 seconds let real time pass
    // before the frame without turning the minute, which the text shows as "1m".
    clock.Add<TimeUtilsTester>().finishTime = TimeUtils::UnixTimeNow() + 2 * 86400 + 3 * 3600 + 90;
    World::Instance().Frame(0.1f);
    EXPECT_TRUE(text.Value.starts_with("2d 3h:1m")) << text.Value;
}

TEST_F(SpareDebug, ASceneGetsItsBoxAndItsSky) {
    auto& loader = Object::Create("Loader").Add<TrackHackLoader>();
    loader.EnvironmentBoxPrefab = loader.SkyboxPrefab = AnyTemplate;
    loader.BoxRotation = {0, 90, 0};
    loader.LayerName = "Scenery";
    World::Instance().Frame(0.1f);
    ASSERT_TRUE(loader.EnvironmentBoxGO && loader.SkyboxGO);
    EXPECT_EQ(loader.EnvironmentBoxGO->Parent(), &loader.Owner());
    EXPECT_EQ(loader.EnvironmentBoxGO->Layer(), Physics::Layer("Scenery"));
    // A quarter turn about Y takes the forward direction from Z to X; the tolerance absorbs the
    // rounding of the rotation.
    EXPECT_NEAR(loader.EnvironmentBoxGO->Forward().X, 1, 1e-4f);
    EXPECT_EQ(loader.SkyboxGO->Parent(), &loader.Owner());
}

TEST_F(SpareDebug, ASceneGetsTheTestGroundThatWasChosen) {
    auto& holder = Object::Create("Holder").Add<SandboxPrefabHolder>();
    holder.Sandboxes = {AnyTemplate, "vehicles/grounds/jump-park"};
    // Counts from zero, so this picks the jump park and not AnyTemplate.
    holder.selection = 1;
    // A Ref, because it tests false once its object is destroyed, which is how the test sees that
    // the old ground is gone.
    const Ref<Object> own = &Object::Create("Own ground");
    auto& scene = Object::Create("Scene").Add<SanboxInitializer>();
    scene.Sandbox = own;
    scene.OnStart();
    EXPECT_EQ(scene.Sandbox, own) << "the holder isn't switched on";
    holder.Sandbox = true;
    scene.OnStart();
    World::Instance().Frame(0.1f);
    EXPECT_FALSE(own);
    ASSERT_TRUE(scene.Sandbox);
    EXPECT_EQ(scene.Sandbox->Name,
              Files::ReadJson(Files::Content() / "vehicles/grounds/jump-park.json")["name"].AsString());
}

TEST_F(SpareDebug, SpaceTakesAPhoto) {
    // Has to come before the window opens, when SDL chooses its video driver. The final 0 keeps a
    // driver that is already set in the environment.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!Window::Open({.Width = 64, .Height = 32, .WaitsForScreen = false})) GTEST_SKIP() << "no OpenGL here";
    const std::filesystem::path before = std::filesystem::current_path();
    const std::filesystem::path folder = Files::Data() / "photos";
    std::filesystem::create_directories(folder);
    auto& camera = Object::Create("Camera").Add<Camera>();
    camera.Clear = Camera::Background::Color;
    camera.ClearColor = {0, 0, 0, 0};
    Object::Create("Photographer").Add<ScreenshotAlpha>();
    std::filesystem::current_path(folder);  // photos are saved in the current folder
    Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Space});
    World::Instance().Frame(0.02f);
    // Restored before the first check, because the current folder belongs to the whole process and
    // other tests would inherit it.
    std::filesystem::current_path(before);
    Input::Clear();
    Window::Close();
    std::string names;
    // Without a photo `names` stays empty, and both conditions below fail.
    for (const auto& file : std::filesystem::directory_iterator(folder)) names += file.path().filename().string();
    // For example, "Photo 2031-05-17 at 09.30.00.png".
    EXPECT_TRUE(names.starts_with("Photo 20") && names.ends_with(".png")) << names;
    EXPECT_EQ(camera.Target, nullptr) << "after the photo, the camera draws on the screen again";
}

}  // namespace
}  // namespace vexa
