/*
 * Checks everything that moves values over time: the easing curves, single tweens, sequences of
 * tweens and calls, and animators that are built from JSON. Nothing here waits for a real clock.
 * Run() advances the world in frames of a hundredth of a second, and the tests look at the values
 * between runs. Because time moves in such steps, values in mid-flight are compared with a
 * tolerance of a frame or two, but final values exactly.
 */
#include "engine/ui/motion/Tween.h"

#include <gtest/gtest.h>

#include "engine/scene/Call.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/motion/Animator.h"

using namespace engine;

class TweenTest : public testing::Test {
protected:
    // Tweens live on outside the test body, and their functions point into this fixture. They must
    // end before _value is gone.
    ~TweenTest() override {
        Tween::KillEverything();
        World::Instance().Clear();
    }
    static void Run(float seconds) {
        // Adding a half rounds to the nearest number of frames, so 0.07 seconds are seven frames
        // even if the product falls just short of 7.
        for (int i = 0; i < static_cast<int>(seconds * 100 + 0.5f); ++i) World::Instance().Frame(0.01f);
    }
    // Moves _value from whatever it holds when the tween starts, which need not be what it held
    // when the tween was made.
    Tween To(float to, float seconds) {
        return Tween::To([this] { return _value; }, [this](float value) { _value = value; }, to, seconds);
    }
    float _value = 0;
};

TEST(Ease, AllStartAtZeroAndEndAtOne) {
    for (std::size_t i = 0; i < NamesOf(Ease{}).size(); ++i) {
        EXPECT_NEAR(Apply(static_cast<Ease>(i), 0), 0, 0.002f) << NamesOf(Ease{})[i];
        EXPECT_NEAR(Apply(static_cast<Ease>(i), 1), 1, 0.002f) << NamesOf(Ease{})[i];
        // Many curves are put together from two halves that meet at 0.5. A step of 0.001 in time
        // may change the value by 0.04 at most, which leaves room for steep curves but not for a
        // gap.
        EXPECT_NEAR(Apply(static_cast<Ease>(i), 0.5f), Apply(static_cast<Ease>(i), 0.501f), 0.04f)
            << NamesOf(Ease{})[i] << " jumps in the middle";
    }
}

TEST_F(TweenTest, ReachesItsGoalExactlyAndCompletesOnce) {
    int completed = 0;
    Tween tween = To(3, 0.5f).SetDelay(0.2f).SetEase(Ease::Linear).OnComplete([&] { ++completed; });
    Run(0.2f);
    _value = 1;  // the start is taken when the delay is over
    Run(0.25f);
    // Half of the 0.5 seconds takes the value from 1 halfway to 3. A frame moves it by 2 / 50 =
    // 0.04, so the tolerance covers two frames.
    EXPECT_NEAR(_value, 2, 0.1f);
    Run(1);
    EXPECT_EQ(_value, 3);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(tween.Exists());
    // A handle may outlast its tween. Calling it then does nothing, and above all doesn't report
    // completion a second time.
    tween.Complete();
    EXPECT_EQ(completed, 1);
}

TEST_F(TweenTest, LoopsAndSwingsBack) {
    // The way back counts as a loop of its own, so two loops of 0.1 seconds end where they began.
    To(1, 0.1f).SetEase(Ease::Linear).SetLoops(2, /*yoyo=*/true);
    Run(0.1f);
    EXPECT_NEAR(_value, 1, 0.11f);
    Run(0.2f);
    EXPECT_EQ(_value, 0);

    Tween endless = To(1, 0.1f).SetLoops(-1);
    Run(3);
    EXPECT_TRUE(endless.IsPlaying());
    // An endless tween never gets to its end by itself, but Complete still puts the value on the
    // goal and ends the tween.
    endless.Complete();
    EXPECT_EQ(_value, 1);
    EXPECT_FALSE(endless.Exists());
}

TEST_F(TweenTest, AKeptTweenPlaysAgain) {
    // Without Keep, the tween would be gone after its first run, and there would be nothing to
    // rewind. A kept one stays until it is killed, as at the end of this test.
    Tween tween = To(1, 0.1f).Keep();
    Run(0.2f);
    EXPECT_TRUE(tween.IsComplete());
    tween.Rewind();
    EXPECT_EQ(_value, 0);
    Run(0.2f);
    EXPECT_EQ(_value, 0) << "a rewound tween waits for Play";
    tween.Play();
    Run(0.2f);
    EXPECT_EQ(_value, 1);
    tween.Kill();
}

TEST_F(TweenTest, ACountEndsWithItsLastValue) {
    // Floats of this size lie 64 apart, so the nearest one is 1'000'000'000.
    constexpr std::int64_t Last = 1'000'000'007;  // a float would round it
    std::vector<std::int64_t> seen;
    Tween count = Tween::Count(0, Last, 0.3f, [&](std::int64_t now) { seen.push_back(now); });
    Run(0.1f);
    count.Complete();
    EXPECT_EQ(seen.back(), Last);
}

TEST_F(TweenTest, EndsWhenItsTargetIsDestroyed) {
    Object& object = Object::Create("Group");
    auto& group = object.Add<CanvasGroup>();
    Tween fade = Fade(group, 0, 1);
    const Ref<Object> ref = &object;
    // This OnKill throws, because its object is gone by then. That must stop no other tween.
    Tween scale = Scale(object, 2, 1).OnKill([ref] { ref->SetActive(false); });
    Run(0.1f);
    // Tweens are found by their exact target. The scale tween belongs to the object and isn't
    // counted for the group on it.
    EXPECT_EQ(Tween::Of(&group).size(), 1u);
    Sequence sequence;
    sequence.Append(To(1, 1).SetTarget(&group)).SetLoops(2);
    Run(0.1f);
    const float before = _value;
    EXPECT_GT(before, 0);
    object.DestroyNow();
    // With the 0.1 seconds from before, this makes 1.6, and a loop lasts one second. The start of
    // the second loop must not write to _value either.
    Run(1.5f);  // until the sequence is in its second loop
    EXPECT_EQ(_value, before) << "the sequence leaves out the step whose target is gone";
    EXPECT_FALSE(fade.Exists());
    EXPECT_FALSE(scale.Exists());
}

TEST_F(TweenTest, ASequenceKeepsItsOrder) {
    std::string log;
    float other = 0;
    Sequence sequence;
    // The steps in seconds: _value rises from 0 to 0.1 while `other` moves from 0 to 0.05, "a"
    // comes at 0.1, the pause lasts until 0.2, "b" follows, and _value falls until 0.3. Join
    // starts together with the step before it; Append waits for the end.
    sequence.Append(To(1, 0.1f).SetEase(Ease::Linear))
        .Join(Tween::To([&] { return other; }, [&](float v) { other = v; }, 5, 0.05f))
        .Append([&] { log += "a"; })
        .AppendInterval(0.1f)
        .Append([&] { log += "b"; })
        .Append(To(0, 0.1f));
    // Insert counts from the start of the sequence, so this call comes first although it was added
    // last.
    sequence.Insert(0.05f, [&] { log += "0"; });
    sequence.OnComplete([&] { log += "!"; });
    Run(0.07f);
    EXPECT_EQ(log, "0");
    EXPECT_EQ(other, 5);
    Run(0.05f);
    EXPECT_EQ(log, "0a");
    EXPECT_EQ(_value, 1);
    Run(0.3f);
    EXPECT_EQ(log, "0ab!");
    EXPECT_EQ(_value, 0);
    EXPECT_FALSE(sequence.Exists());
}

TEST_F(TweenTest, ASequenceCompletesAtOnce) {
    std::string log;
    Sequence sequence;
    sequence.Append(To(1, 1)).Append([&] { log += "a"; }).Append(To(7, 1)).Append([&] { log += "b"; });
    // No frame has run yet. Complete takes the steps in their order, calls included, so the last
    // tween decides the value.
    sequence.Complete();
    EXPECT_EQ(_value, 7);
    EXPECT_EQ(log, "ab");
}

TEST_F(TweenTest, ALoopedSequenceMakesItsCallsInEachRun) {
    std::string log;
    Sequence sequence;
    // A run of 0.095 seconds ends between the ninth and the tenth frame. The frame that passes
    // this point has to make the "b" of one run and the "a" of the next.
    sequence.Append([&] { log += "a"; }).Append(To(1, 0.095f)).Append([&] { log += "b"; }).SetLoops(3);
    Run(0.5f);
    EXPECT_EQ(log, "ababab") << "no call is lost when a run ends between two frames";
}

TEST_F(TweenTest, PunchesLeaveNoTrace) {
    Object& object = Object::Create("Button");
    PunchScale(object, {0.3f, 0.3f, 0}, 0.5f);
    Run(0.03f);
    EXPECT_NE(object.LocalScale().X, 1);
    // The second punch starts while the first still bends the scale. If it took that bent scale
    // for the resting one, the button would keep a wrong size after both are killed.
    PunchScale(object, {0.3f, 0.3f, 0}, 0.5f);
    Run(0.03f);
    Tween::KillAll(&object);
    EXPECT_EQ(object.LocalScale(), Vector3::One);
}

class Bell : public Component {
public:
    int Rings = 0;
    void Ring() { ++Rings; }
};
// Makes the method known by name before the tests run, so that the events in the JSON below can
// call it.
static RegisterCall<&Bell::Ring> rings("Bell.Ring");

TEST_F(TweenTest, AnimatorsFollowTriggersAndCallBack) {
    // "Shut" is set for the animator as a whole and thus works in "Opened", which lists no
    // triggers. "Open" belongs to "Closed" alone. "Opening" goes on to "Opened" by itself after
    // 0.2 seconds.
    const ParsedJson json =
        ParseJson(R"({"name": "Door", "children": [{"name": "Wing", "components": {"CanvasGroup": {}}}],
        "components": {"Animator": {"First": "Closed", "On": {"Shut": "Closed"}, "States": {
            "Closed": {"Seconds": 0, "On": {"Open": "Opening"},
                "Tracks": [{"Path": "Wing", "Property": "CanvasGroup.Alpha", "Values": {"Keys": [[0, 0]]}}]},
            "Opening": {"Seconds": 0.2, "Next": "Opened",
                "Tracks": [{"Path": "Wing", "Property": "CanvasGroup.Alpha", "Values": {"Keys": [[0, 0], [0.2, 1]]}},
                           {"Path": "Wing", "Property": "Scale.X", "Values": {"Keys": [[0, 1], [0.2, 3]]}}],
                "Events": [{"Time": 0, "Call": "Bell.Ring"}, {"Time": 0.1, "Call": "Bell.Ring"}]},
            "Opened": {"Loop": true}}}}})");
    ASSERT_TRUE(json) << json.Error;
    Object& door = *Build(json.Value, nullptr, "door");
    auto& bell = door.Add<Bell>();
    auto& animator = *door.Get<Animator>();
    const Object& wing = *door.Find("Wing");
    Run(0.02f);
    // "Closed" lasts no time at all, yet its key at 0 must still be applied.
    EXPECT_EQ(wing.Get<CanvasGroup>()->Alpha, 0);
    animator.SetTrigger("Open");
    Run(0.1f);
    // Half of the 0.2 seconds has passed. A frame changes Alpha by 0.05, so the value may be one
    // frame off.
    EXPECT_NEAR(wing.Get<CanvasGroup>()->Alpha, 0.5f, 0.06f);
    Run(0.2f);
    // The event at time 0 counts too, and neither event may be made twice.
    EXPECT_EQ(bell.Rings, 2);
    // "Opened" has no tracks, so the wing keeps the last scale of "Opening". Y and Z were never
    // animated and stay at 1.
    EXPECT_EQ(wing.LocalScale(), (Vector3{3, 1, 1}));
    EXPECT_EQ(animator.State(), "Opened");
    animator.SetTrigger("Shut");
    Run(0.02f);
    EXPECT_EQ(animator.State(), "Closed");
}
