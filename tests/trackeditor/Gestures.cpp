#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Input.h"
#include "track/build/TrackObjectGenerator.h"
#include "trackeditor/states/StateEditObject.h"
#include "trackeditor/states/StateObjectMode.h"

namespace vexa {
namespace {

// The editor as it opens, with a mouse.
struct EditorScene : testing::Test {
    EditorScene() {
        Application::SetHeadless(true);
        World::Instance().LoadScene("TrackEditor");
        Frames(30);
    }
    ~EditorScene() override {
        Input::Clear();
        World::Instance().Clear();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(1 / 60.0f);
    }
    static void Turn(float steps) {
        InputEvent event;
        event.What = InputEvent::Kind::Wheel;
        event.Position = {0, steps};
        Input::Add(event);
        Frames(60);
    }
    static StateEditTrack& Editor() { return *World::Instance().FindFirst<StateEditTrack>(); }
};

TEST_F(EditorScene, EachStepOfTheWheelZooms) {
    const float before = Editor().Camera->OrthographicSize;
    Turn(1);
    const float nearer = Editor().Camera->OrthographicSize;
    EXPECT_LT(nearer, before - 5);
    Turn(-1);
    EXPECT_NEAR(Editor().Camera->OrthographicSize, before, 0.2f);
}

TEST_F(EditorScene, AThingIsHitWhereItIsSeen) {
    Editor().ToObjectMode();
    ObjectOnTrackData gate;
    for (ObjectOnTrack* source : Editor().TrackBuilder->TrackObjectGenerator()->ObjectOnTrackSources)
        if (source && source->ObjectCategory == ObjectCategory::Building) gate = source->Data();
    gate.InstanceId = NewGuid();
    gate.Position = {120, 0, 60};
    Editor().ChangeTrack("Add", [&](TrackData& track) {
        track.TrackObjects.push_back(gate);
        return true;
    });
    Frames(2);
    const ObjectOnTrack& placed = *Editor().Track()->ObjectsOnTrack.back();
    Bounds body;
    for (const MeshRenderer* shown : placed.Owner().GetAllInChildren<MeshRenderer>()) {
        const Bounds part = shown->GetMesh()->GetBounds();
        for (const Vector3 corner : {part.Min, part.Max}) body.Add(shown->Owner().World().Point(corner));
    }
    const Vector3 top = {body.Center().X, body.Max.Y - 0.3f, body.Center().Z};
    const auto* mode = World::Instance().FindFirst<StateObjectMode>();
    const auto hit = [&](Vector3 place) {
        const Vector3 seen = Editor().Camera->WorldToScreen(place);
        return mode->HitCheckObject({seen.X, seen.Y});
    };
    EXPECT_GT(top.Y, 10);
    EXPECT_EQ(hit(top), &placed);
    EXPECT_EQ(hit(placed.Owner().Position()), &placed);
    EXPECT_EQ(hit(top + Vector3{60, 0, 0}), nullptr);
}

}  // namespace
}  // namespace vexa
