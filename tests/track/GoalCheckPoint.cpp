#include "track/build/GoalCheckPoint.h"

#include <gtest/gtest.h>

#include "engine/physics/Body.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {
namespace {

struct Finishers : Component {
    std::vector<std::string> Names;
    void OnLap(const EventCompetitorFinishedLap& event) { Names.push_back(event.Player->Name()); }
};

// Physics reports cars that cross the line in the same step in any order. The one that is further past it was first.
TEST(GoalCheckPoint, KnowsWhoseNoseWasAhead) {
    auto& track = Object::Create("Track").Add<Track>();
    track.EventManager = &track.Owner().Add<EventManager>();
    auto& finishers = track.Owner().Add<Finishers>();
    track.EventManager->AddListener(&finishers, &Finishers::OnLap);
    auto& line = Object::Create("Line").Add<GoalCheckPoint>();
    line.Initialize(track);

    const std::pair<const char*, float> cars[] = {{"third", 0.2f}, {"first", 0.9f}, {"second", 0.5f}};
    for (const auto& [name, past] : cars) {
        Object& car = Object::Create(name);
        car.SetPosition({0, 0, past});
        car.Add<Body>().SetKinematic(true);
        car.Add<CarBaseData>();
        line.OnTriggerEntered(car.Add<BoxCollider>());
    }
    // Time for the line to sort the cars, and for its events to arrive.
    for (int i = 0; i < 3; ++i) World::Instance().Frame(1 / 60.0f);
    EXPECT_EQ(finishers.Names, (std::vector<std::string>{"first", "second", "third"}));
    World::Instance().Clear();
}

}  // namespace
}  // namespace vexa
