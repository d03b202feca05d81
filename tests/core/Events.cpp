/*
 * Checks the event bus, the singleton component and the debug log. The fixture makes a bus and a
 * listening panel in the shared World, and queued events reach listeners only when Frame() runs
 * that world. So each test adds listeners, queues events, runs a frame and then looks at what was
 * heard. The log test needs no world: it swaps the global log listener and puts the earlier one
 * back.
 */
#include <gtest/gtest.h>

#include "core/flow/EventManager.h"
#include "core/values/MonoSingleton.h"
#include "core/values/OrvelDebug.h"

using namespace vexa;

namespace {

struct CoinsChanged : GameEvent {
    int Amount = 0;
    explicit CoinsChanged(int amount) : Amount(amount) {}
};
struct GoldCoinsChanged : CoinsChanged {
    using CoinsChanged::CoinsChanged;
};

class Panel : public Component {
public:
    std::vector<int> Seen;
    void OnCoins(const CoinsChanged& event) { Seen.push_back(event.Amount); }
};

struct Single : MonoSingleton<Single> {};

class Events : public testing::Test {
protected:
    // The world outlives each test, so its objects must go before the next test makes its own.
    ~Events() override { World::Instance().Clear(); }
    void Frame() { World::Instance().Frame(0.02f); }

    // Members are made in this order, and bus needs object to exist.
    Object& object = Object::Create("Bus");
    EventManager& bus = object.Add<EventManager>();
    Panel& panel = Object::Create("Panel").Add<Panel>();
};

}  // namespace

TEST_F(Events, ArriveInTheNextFrameInOrder) {
    bus.AddListener(&panel, &Panel::OnCoins);
    bus.QueueEvent(CoinsChanged(1));
    bus.QueueEvent(CoinsChanged(2));
    EXPECT_TRUE(panel.Seen.empty());
    Frame();
    EXPECT_EQ(panel.Seen, (std::vector{1, 2}));
    Frame();
    EXPECT_EQ(panel.Seen.size(), 2u);
}

TEST_F(Events, OnlyTheExactTypeIsHeard) {
    bus.AddListener(&panel, &Panel::OnCoins);
    EXPECT_TRUE(bus.HasListener(&panel, &Panel::OnCoins));
    EXPECT_FALSE(bus.HasListeners<GoldCoinsChanged>());
    bus.QueueEvent(GoldCoinsChanged(5));
    Frame();
    EXPECT_TRUE(panel.Seen.empty());
}

TEST_F(Events, RemovedAndDestroyedListenersHearNothing) {
    int calls = 0;
    bus.AddListener<CoinsChanged>(this, [&](const CoinsChanged&) {
        ++calls;
        // The listener removes itself while the bus is delivering, so calls stays at 1 although
        // two events are queued.
        bus.RemoveListener<CoinsChanged>(this);  // so it doesn't hear the second event
    });
    bus.AddListener(&panel, &Panel::OnCoins);
    bus.QueueEvent(CoinsChanged(1));
    bus.QueueEvent(CoinsChanged(2));
    // The panel goes after the events were queued but before their delivery, so the bus must not
    // call it then.
    panel.Owner().DestroyNow();
    Frame();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(bus.HasListeners<CoinsChanged>());
}

TEST_F(Events, RemoveAllForgetsAllListeners) {
    bus.AddListener(&panel, &Panel::OnCoins);
    bus.QueueEvent(CoinsChanged(1));
    bus.RemoveAll();
    Frame();
    EXPECT_TRUE(panel.Seen.empty());
}

TEST_F(Events, ASecondSingletonSwitchesItselfOff) {
    auto& first = object.Add<Single>();
    Object& copy = Object::Create("Copy");
    copy.Add<Single>();
    EXPECT_FALSE(copy.ActiveSelf());
    EXPECT_EQ(Single::Instance(), &first);
}

TEST(OrvelDebug, NamesTheFunctionThatLogs) {
    std::vector<std::string> lines;
    const auto earlier = SetLogListener([&](LogLevel, std::string_view line) { lines.emplace_back(line); });
    OrvelDebug::Initialize(/*log=*/false);
    OrvelDebug::Log("quiet");
    ToDo("quiet too");
    OrvelDebug::Initialize(/*log=*/true);
    OrvelDebug::Log("loud");
    ToDo("");  // logs nothing without a text
    // Put back before the first ASSERT, which would leave the test at once, while the listener
    // still refers to the local lines.
    SetLogListener(earlier);
    ASSERT_EQ(lines.size(), 3u) << "one from each Initialize, and the loud one";
    EXPECT_TRUE(lines[2].starts_with("loud \n{"));
    // TestBody is the function that gtest makes from the body of a TEST.
    EXPECT_TRUE(lines[2].ends_with(", TestBody}")) << lines[2];
}
