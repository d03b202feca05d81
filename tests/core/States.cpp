/*
 * Checks the stack of states that a controller keeps: a new state goes over the active one, and
 * when it ends, the state below is active again. The probes write each callback into one shared
 * string, so a test can compare the order of calls as well as the resulting stack. Events enter at
 * the active state and climb to its parents as far as the states pass them on. The fixture builds
 * a controller, three unconnected states and a tutorial that can hold the back key; each test
 * stacks the states itself.
 */
#include <gtest/gtest.h>

#include "core/flow/BaseController.h"
#include "core/ports/Tutorial.h"
#include "core/sound/SoundManager.h"
#include "engine/input/Input.h"

using namespace vexa;

namespace {

// What happened to the states, in order: "A+" means that A became active, "A<B" that B was put over A, "A>B" that B
// ended over A, and "Au" that A was updated.
std::string calls;

// The event "end A" ends state A. The event "push A" makes state A put another one over itself: the event's parameter.
class StateProbe : public StateBase {
public:
    void OnStateActivated() override { calls += Name() + "+ "; }
    void OnStateParented(StateBase& child) override { calls += Name() + "<" + child.Name() + " "; }
    void OnChildStateEnded(StateBase& child) override {
        calls += Name() + ">" + child.Name() + " ";
        // Ends this state from within the callback about its child, so the manager has to cope
        // with a second ending while it is still busy with the first.
        if (endsWithChild) EndState();
    }
    void UpdateState() override { calls += Name() + "u "; }
    // Returns the state that answered the event, or null if none did. The probe looks at its own
    // events first and passes on the others only if passesOn is set.
    StateBase* OnEvent(std::string_view name, const EventParameters& parameters) override {
        if (name == "end " + Name()) {
            EndState();
            return this;
        }
        if (name == "push " + Name()) {
            // any_cast wants the exact type: the parameter must be stored as StateBase*, and a
            // StateProbe* would throw std::bad_any_cast. Hence the static_cast in the tests that
            // send this event.
            StateManager->SetActiveState(std::any_cast<StateBase*>(parameters.at(0)));
            return this;
        }
        return passesOn ? StateBase::OnEvent(name, parameters) : nullptr;
    }
    bool passesOn = false, endsWithChild = false;
};

class StatesTutorial : public Tutorial {
public:
    StatesTutorial() { Bind(*this); }
    bool MayLeave() override { return !holds; }
    bool holds = false;
};

class States : public testing::Test {
protected:
    // The body runs after the members are made, so this also drops whatever the new probes may
    // have recorded.
    States() { calls.clear(); }
    // The members still exist while this body runs, so the tutorial is there until the world's
    // objects have gone.
    ~States() override {
        World::Instance().Clear();
        Input::Clear();
    }
    static StateProbe& Make(const char* name) { return Object::Create(name).Add<StateProbe>(); }
    // Turns the outcome into text, so that a missing exception shows up as a failed comparison. An
    // exception that isn't a std::logic_error passes through and fails the test.
    static std::string MessageOf(const std::function<void()>& call) {
        try {
            call();
        } catch (const std::logic_error& error) {
            return error.what();
        }
        return "no exception";
    }

    // Members are made in this order, so the tutorial is bound before the controller exists. The
    // others are references to objects that the world owns, and they end with World::Clear.
    StatesTutorial tutorial;
    BaseController& manager = Object::Create("Controller").Add<BaseController>();
    StateProbe &a = Make("A"), &b = Make("B"), &c = Make("C");
};

}  // namespace

TEST_F(States, WhenAStateEndsTheOneBelowIsActiveAgain) {
    EXPECT_EQ(a.State, "undefined");
    manager.SetActiveState(&a);
    manager.SetActiveState(&b);
    EXPECT_EQ(a.State, "parented");
    EXPECT_EQ(b.ParentState.Get(), &a);
    b.EndState();
    EXPECT_EQ(manager.GetActiveState(), &a);
    EXPECT_EQ(b.State, "ended");
    a.EndState();
    EXPECT_EQ(manager.GetActiveState(), nullptr);
    // A is told that B lies over it before B becomes active. When B ends, A gets the notice about
    // its child but no second "A+", so a state that must refresh itself has to do it in
    // OnChildStateEnded.
    EXPECT_EQ(calls, "A+ A<B B+ A>B ");
    // A state that has ended can be activated again.
    manager.SetActiveState(&b);
    EXPECT_EQ(b.State, "active");
}

TEST_F(States, MisuseIsRefusedAndTheStackStays) {
    manager.SetActiveState(&a);
    manager.SetActiveState(&b);
    manager.SetActiveState(&c);
    EXPECT_EQ(MessageOf([&] { a.EndState(); }),
              "StateManager: EndState called for inactive state A (state = parented)");
    // The next two messages name the refused state first, and then the active one.
    EXPECT_EQ(MessageOf([&] { manager.SetActiveState(&b); }),
              "StateManager: SetActiveState (B) called for parent state C");
    EXPECT_EQ(MessageOf([&] { manager.SetActiveState(&a); }),
              "StateManager: SetActiveState (A) called for parent state C");
    EXPECT_EQ(MessageOf([&] { manager.SetActiveState(&c); }), "StateManager: SetActiveState called for active state C");
    // Null is ignored: it neither clears the stack nor throws.
    manager.SetActiveState(nullptr);
    EXPECT_EQ(manager.GetActiveState(), &c);
    EXPECT_EQ(c.ParentState.Get(), &b);
    EXPECT_FALSE(IsActiveState(&a));
    EXPECT_TRUE(IsActiveState(&c));
}

TEST_F(States, CloseAlsoEndsTheStatesThatLieOverThePage) {
    manager.SetActiveState(&a);
    manager.SetActiveState(&b);
    manager.SetActiveState(&c);
    // C lies over B and has to end first, as a state can't end while it is parented. Then B ends,
    // and A is left.
    b.Close();
    EXPECT_EQ(manager.GetActiveState(), &a);
    EXPECT_EQ(c.State, "ended");
    b.Close();
    EXPECT_EQ(manager.GetActiveState(), &a) << "a second tap on the X changes nothing";

    // The same with a page that already ends by itself when the state over it ends.
    manager.SetActiveState(&b);
    manager.SetActiveState(&c);
    // Ending C now makes B end itself. Close must see that B is gone already, or it would go on to
    // end a state that is no longer active.
    b.endsWithChild = true;
    b.Close();
    EXPECT_EQ(manager.GetActiveState(), &a);
}

TEST_F(States, EndChildStatesThrowsWhenItEndsMoreThanSeven) {
    std::vector<StateProbe*> stack;
    for (int i = 0; i < 9; ++i) {
        stack.push_back(&Make("S"));
        manager.SetActiveState(stack.back());
    }
    // The argument names the state to stop at, which stays. Indexes 2 to 8 lie over stack[1],
    // which makes exactly the seven endings that are allowed.
    manager.EndChildStates({stack[1]});  // seven of the nine states lie over this one
    EXPECT_EQ(manager.GetActiveState(), stack[1]);

    // Eight are too many: the call ends them, and then it throws. Two states are left.
    for (int i = 0; i < 8; ++i) manager.SetActiveState(&Make("T"));
    EXPECT_EQ(MessageOf([&] { manager.EndChildStates({stack[1]}); }), "Error ending child states in Controller");
    // Two states are left, so the first two calls empty the stack and the third one throws.
    EXPECT_EQ(MessageOf([&] {
                  manager.EndActiveState();
                  manager.EndActiveState();
                  manager.EndActiveState();
              }),
              "StateManager: EndActiveState() called while ActiveState is not set");
}

TEST_F(States, EventsClimbFromTheActiveState) {
    manager.SetActiveState(&a);
    manager.SetActiveState(&b);
    EXPECT_EQ(b.OnEvent("push C", {}), nullptr) << "only C answers to this event";
    EXPECT_EQ(b.OnEvent("push B", {static_cast<StateBase*>(&c)}), &b);
    EXPECT_EQ(manager.GetActiveState(), &c);
    // The manager hands the event to the active state, which is C here.
    EXPECT_EQ(manager.OnEvent("end C"), &c);
    EXPECT_EQ(manager.OnEvent("end A"), nullptr) << "B is active, and doesn't pass the event on to A";
    b.passesOn = true;
    // B passes the event on and A answers it, but B is still the active state, so C is put over B
    // and not directly over A.
    EXPECT_EQ(manager.OnEvent("push A", {static_cast<StateBase*>(&c)}), &a);
    EXPECT_EQ(manager.GetActiveState(), &c);
}

// The held key is tried first: the sound of a successful press could still be found afterwards and
// would spoil the check for silence.
TEST_F(States, OnlyTheActiveStateIsDrivenAndTheTutorialHoldsTheBackKey) {
    manager.SetActiveState(&a);
    manager.SetActiveState(&b);
    const auto pressBack = [] {
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Escape});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Escape});
        World::Instance().Frame(0.02f);
        World::Instance().Frame(0.02f);
    };
    calls.clear();
    tutorial.holds = true;
    pressBack();
    // A lies under B and gets no update. The activations aren't in the string, because it was
    // cleared after them.
    EXPECT_EQ(calls, "Bu Bu ") << "one update in each of the two frames";
    EXPECT_EQ(manager.GetActiveState(), &b);
    EXPECT_FALSE(SoundManager::GetUISoundAudio("UI_main_btn_back")) << "a key that does nothing makes no sound";
    tutorial.holds = false;
    pressBack();
    EXPECT_TRUE(SoundManager::GetUISoundAudio("UI_main_btn_back"));
    EXPECT_EQ(manager.GetActiveState(), &a);
}
