#include "engine/base/Preferences.h"
#include "engine/base/TimeState.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Window.h"
#include "engine/graphics/effects/DebugLines.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/input/Input.h"
#include "engine/net/Http.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Veil.h"
#include "engine/ui/motion/Tween.h"

namespace engine {

// The whole frame, in the order in which it happens. `Call` calls a hook, such as OnFrame, of all components that have
// it. New components first get their OnStart: StartNew calls it.
void World::Frame(float deltaTime) {
    Time::State& time = Time::state;
    RoutineRunner& routines = RoutineRunner::Instance();
    time.BeginFrame(deltaTime);
    StartNew();

    // What has come from the player and from the net.
    Window::PumpEvents();
    Input::Frame();
    Http::Deliver();
    Call(_receive, [](Component& component) { component.OnReceive(); });

    // Physics goes on in steps of equal length. A short frame may have none, and a long one several.
    while (time.BeginStep()) {
        StartNew();
        Physics::PrepareStep();
        Call(_fixedStep, [](Component& component) { component.OnFixedStep(); });
        Physics::Step();
        routines.Resume(WaitKind::FixedStep);
    }
    Physics::PlaceForDrawing();
    AudioSource::AdvanceAll();

    StartNew();
    Call(_frame, [](Component& component) { component.OnFrame(); });
    routines.Resume(WaitKind::Frame);
    Tween::AdvanceAll();
    StartNew();
    Call(_lateFrame, [](Component& component) { component.OnLateFrame(); });

    // Sound and picture show what the game has become.
    AudioSource::FollowAll();
    Canvas::PrepareAll();
    Renderer::SetVeiled(Veil::IsAnyShown());
    Renderer::DrawFrame({DebugLines::Draw, Canvas::DrawAll});
    DebugLines::Clear();
    PostEffects::WatchPace();  // switches the effects off when frames come late
    routines.Resume(WaitKind::EndOfFrame);

    // Objects that are to be destroyed leave the world now. EmptyGraveyard frees their memory at the very end, when
    // none of their own code is running any more.
    DestroyMarked();
    if (!_nextScene.empty()) OpenNextScene();
    EmptyGraveyard();
    Preferences::Save();  // writes only what has changed
}

void World::OpenNextScene() {
    for (Object* root : std::vector<Object*>(_roots))
        if (!root->_persists) root->DestroyNow();
    _sceneName = std::exchange(_nextScene, {});
    const auto whenLoaded = std::exchange(_loaded, {});
    Time::state.Debt = 0;  // the time for which no physics step was done yet: it belonged to the old scene
    Physics::Reset();
    ++_sceneCount;
    Instantiate("scenes/" + _sceneName);
    try {
        if (whenLoaded) whenLoaded();
    } catch (const std::exception& failure) {
        LogFailure(nullptr, failure);
    }
}

void World::Clear() {
    while (!_roots.empty()) _roots.back()->DestroyNow();
    _marked.clear();
    _new.clear();
    _nextScene.clear();
    _loaded = {};
    _sceneName.clear();
    Time::state.Debt = 0;
    EmptyGraveyard();
    Physics::Reset();
}

}  // namespace engine
