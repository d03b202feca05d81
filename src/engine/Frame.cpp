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

// The whole frame, in the order in which it happens.
void World::Frame(float deltaTime) {
    Time::State& time = Time::state;
    RoutineRunner& routines = RoutineRunner::Instance();
    time.BeginFrame(deltaTime);
    StartNew();  // calls OnStart of the components that have come since the last time

    Window::PumpEvents();
    Input::Frame();
    Http::Deliver();
    Call(_receive, [](Component& component) { component.OnReceive(); });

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

    AudioSource::FollowAll();
    Canvas::PrepareAll();
    Renderer::SetVeiled(Veil::IsAnyShown());
    Renderer::DrawFrame({DebugLines::Draw, Canvas::DrawAll});
    DebugLines::Clear();
    PostEffects::WatchPace();  // may switch them off when frames come late
    routines.Resume(WaitKind::EndOfFrame);

    DestroyMarked();
    if (!_nextScene.empty()) OpenNextScene();
    EmptyGraveyard();     // frees the memory of what was destroyed in this frame
    Preferences::Save();  // writes only what has changed
}

void World::OpenNextScene() {
    for (Object* root : std::vector<Object*>(_roots))
        if (!root->_persists) root->DestroyNow();
    _sceneName = std::exchange(_nextScene, {});
    const auto whenLoaded = std::exchange(_loaded, {});
    Time::state.Debt = 0;  // the new scene owes no steps for the old one's time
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
