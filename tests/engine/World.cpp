/*
 * Drives the shared World by hand, one Frame at a time, and checks what components notice of it.
 * Recorder writes each of its calls into one string, which the tests compare as a whole, so both
 * the calls and their order count. Creating objects already writes to that string, so most tests
 * set up first, clear it, and only then run the step they are about. The later tests cover
 * routines, places and the templates from which object trees are built.
 */
#include "engine/scene/World.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/Make.h"

using namespace engine;

namespace {

// Every call adds its mark, its name and a blank, and the blank is part of what the tests expect.
// SetUp empties the string, because the calls made while an earlier test is torn down end up here
// too.
std::string events;

struct Recorder : Component {
    // Add calls OnCreated and OnEnabled before it returns, so a mark assigned afterwards comes too
    // late for them and they are written with "?". A mark from a template is there in time.
    std::string Mark = "?";
    Ref<Object> Friend;
    std::vector<Ref<Recorder>> Others;

    void OnCreated() override { events += Mark + (Friend ? ":created with friend " : ":created "); }
    void OnEnabled() override { events += Mark + ":enabled "; }
    void OnStart() override { events += Mark + ":start "; }
    void OnFixedStep() override { events += Mark + ":step "; }
    void OnFrame() override { events += Mark + ":frame "; }
    void OnDisabled() override { events += Mark + ":disabled "; }
    void OnDestroyed() override { events += Mark + ":destroyed "; }

    // These names are the keys that a template uses under "Recorder" to fill the fields.
    static void Describe(auto& type) {
        type.Field("Mark", &Recorder::Mark);
        type.Field("Friend", &Recorder::Friend);
        type.Field("Others", &Recorder::Others);
    }
};
// Templates find the component by this name, so it has to match the key in their "components".
RegisterComponent<Recorder> registered("Recorder");

struct WorldTest : testing::Test {
    void SetUp() override { events.clear(); }
    // The world is one instance for all tests. An object left in it would go on writing to the
    // events of the next test.
    void TearDown() override { World::Instance().Clear(); }
};

}  // namespace

// A frame of 0.02 s holds one physics step here, so each active frame shows one step and one frame
// call. The start call comes once: switching the object on again brings only the enabled call.
TEST_F(WorldTest, CallsComeInOrderAndOnlyWhileActive) {
    Object& object = Object::Create("a");
    object.Add<Recorder>().Mark = "a";
    events.clear();
    World::Instance().Frame(0.02f);
    EXPECT_EQ(events, "a:start a:step a:frame ");
    events.clear();
    object.SetActive(false);
    World::Instance().Frame(0.02f);
    EXPECT_EQ(events, "a:disabled ");
    events.clear();
    object.SetActive(true);
    // Destroy only marks the object. It still gets the step and the frame call of the next frame
    // and is taken away at the end of it, whereas DestroyNow acts at once.
    object.Destroy();
    World::Instance().Frame(0.02f);
    EXPECT_EQ(events, "a:enabled a:step a:frame a:disabled a:destroyed ");
}

TEST_F(WorldTest, ReferencesReadAsNullOnceDestroyed) {
    Object& parent = Object::Create("parent");
    // Only the parent is destroyed below, so this also checks that the children go with it and
    // that references to both components and objects notice.
    Ref<Recorder> component = &Object::Create("child", &parent).Add<Recorder>();
    const Ref<Object> object = &component->Owner();
    ASSERT_TRUE(component && object);
    parent.DestroyNow();
    EXPECT_FALSE(component);
    EXPECT_FALSE(object);
    // If a reference knew only its slot, it would now point to the new Recorder and read as set
    // again.
    Object::Create("next").Add<Recorder>();  // may take over the freed slots
    World::Instance().Frame(0.02f);
    EXPECT_FALSE(component);
}

TEST_F(WorldTest, AMissingReferenceIsLoggedAndOtherComponentsGoOn) {
    // Using the empty reference ends this OnFrame with an error that is logged with the component
    // and its object. No "c:frame" is expected, since this override doesn't write one.
    struct Careless : Recorder {
        Ref<Recorder> Missing;
        void OnFrame() override { Missing->Mark = "x"; }
    };
    std::string said;
    // The listener writes to a local string, so the earlier one has to be put back before the test
    // returns.
    const LogListener earlier = SetLogListener([&](LogLevel, std::string_view line) { said += line; });
    Careless& careless = Object::Create("Car").Add<Careless>();
    careless.Mark = "c";
    Object::Create("next").Add<Recorder>().Mark = "n";
    events.clear();
    // No physics step is due after 0.01 s, hence no step calls in the expected text.
    World::Instance().Frame(0.01f);
    EXPECT_EQ(events, "c:start n:start n:frame ");
    EXPECT_NE(said.find("Careless of Car: there is no Recorder here: it was never set"), std::string::npos) << said;
    // The reference stays null, but the next error gives this reason instead of "it was never
    // set".
    careless.Missing.SetMissing("popups/shop.json: nothing stands at Frame/Titel");
    EXPECT_FALSE(careless.Missing);
    World::Instance().Frame(0.01f);
    EXPECT_NE(said.find("nothing stands at Frame/Titel"), std::string::npos) << said;
    SetLogListener(earlier);
}

TEST_F(WorldTest, PhysicsStepsKnowTheInputAndTheNewsOfTheirFrame) {
    // KnewNews copies HasNews at the moment of the step. As only one frame runs, it can be true
    // only if OnReceive came before the step in that same frame.
    struct Driver : Component {
        bool Steers = false, HasNews = false, KnewNews = false;
        void OnReceive() override { HasNews = true; }  // called in each frame
        void OnFixedStep() override {
            Steers = Input::IsHeld(Key::Left);
            KnewNews = HasNews;
        }
    };
    const auto& driver = Object::Create("driver").Add<Driver>();
    Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Left});
    World::Instance().Frame(0.021f);  // long enough for one physics step
    EXPECT_TRUE(driver.Steers);
    EXPECT_TRUE(driver.KnewNews);
    // The key was never released, so it would still be held in the tests that follow.
    Input::Clear();
}

TEST_F(WorldTest, HooksMayDestroyWhatIsBeingDestroyed) {
    // Both hooks destroy again what is already on its way out, and the second one throws as well.
    // Each component must still get OnDestroyed exactly once. OnDisabled writes nothing here, so
    // only the destroyed calls show up.
    struct Stubborn : Recorder {
        void OnDisabled() override { Owner().DestroyNow(); }
        void OnDestroyed() override {
            // Written before the parent is destroyed, because that call reaches the sibling:
            // starting from "a", the parent takes "b" with it, and "a" still has to stand first.
            Recorder::OnDestroyed();
            Owner().Parent()->DestroyNow();
            throw std::runtime_error("no");
        }
    };
    for (const char* destroyedFirst : {".", "a"}) {  // "." is the parent itself
        Object& parent = Object::Create("parent");
        for (const char* mark : {"a", "b"}) Object::Create(mark, &parent).Add<Stubborn>().Mark = mark;
        events.clear();
        parent.Find(destroyedFirst)->DestroyNow();
        EXPECT_EQ(events, "a:destroyed b:destroyed ") << destroyedFirst;
        World::Instance().Frame(0.02f);
        EXPECT_TRUE(World::Instance().Roots().empty());
    }
}

TEST_F(WorldTest, SwitchingOffReachesAllChildrenEvenIfOneDestroysItself) {
    // The guest leaves its parent's children while the parent is going through them to switch them
    // off. The host behind it must not be skipped.
    struct Guest : Recorder {
        void OnDisabled() override { Owner().DestroyNow(); }
    };
    Object& parent = Object::Create("parent");
    Object::Create("guest", &parent).Add<Guest>().Mark = "g";
    Object::Create("host", &parent).Add<Recorder>().Mark = "h";
    events.clear();
    parent.SetActive(false);
    EXPECT_EQ(events, "g:destroyed h:disabled ");
}

TEST_F(WorldTest, NothingRunsForADestroyedComponent) {
    // Both hooks start a timer when the component is about to go. It must never fire, whether the
    // whole object is destroyed or only the component is removed from an object that stays.
    struct Late : Recorder {
        void Begin() {
            After(0.1f, [] { events += "late "; });
        }
        void OnDisabled() override { Begin(); }
        void OnDestroyed() override { Begin(); }
    };
    Object::Create("gone").Add<Late>().Owner().DestroyNow();
    Object& stays = Object::Create("stays");
    stays.Remove(stays.Add<Late>());
    events.clear();
    // Three frames make 0.3 s, well past the delay of 0.1 s.
    for (int i = 0; i < 3; ++i) World::Instance().Frame(0.1f);
    EXPECT_EQ(events, "");
}

TEST_F(WorldTest, ASceneOpensEvenIfItsCallbackFails) {
    // The exception of the callback may leave neither LoadScene nor the frame after it.
    World::Instance().LoadScene("EmptyScene", [] { throw std::runtime_error("no"); });
    EXPECT_NO_THROW(World::Instance().Frame(0.02f));
}

TEST_F(WorldTest, RoutinesWaitNestAndEndWithTheirObject) {
    struct Worker : Component {
        // Start runs this up to the first wait, so the counter is 1 at once. The first frame makes
        // it 2 and enters Inner, whose 0.1 s are not over after the next 0.05 s. With another 0.06
        // s they are, and Inner's 10 and the 100 here are added in the same frame: 112.
        Routine Count(int* counter) {
            ++*counter;
            co_await NextFrame();
            ++*counter;
            co_await Inner(counter);
            *counter += 100;
        }
        Routine Inner(int* counter) {
            co_await Seconds(0.1f);
            *counter += 10;
        }
        // It waits first, so the exception is thrown inside a frame and has to travel through the
        // resumed inner routine to the one that awaits it.
        Routine Fails() {
            co_await NextFrame();
            throw std::runtime_error("no");
        }
        Routine WaitsInVain() {
            co_await Until([]() -> bool { throw std::runtime_error("no"); });
        }
        Routine Catches(bool* caught) {
            try {
                co_await Fails();
            } catch (const std::runtime_error&) {
                *caught = true;
            }
        }
    };
    Worker& component = Object::Create("a").Add<Worker>();
    int counter = 0;
    const RoutineHandle handle = component.Start(component.Count(&counter));
    EXPECT_EQ(counter, 1);
    World::Instance().Frame(0.05f);
    EXPECT_EQ(counter, 2);
    World::Instance().Frame(0.05f);
    EXPECT_EQ(counter, 2);
    World::Instance().Frame(0.06f);
    EXPECT_EQ(counter, 2 + 10 + 100);
    EXPECT_FALSE(handle.IsRunning());

    // An object that is switched off ends its routines for good.
    int other = 0;
    component.Start(component.Count(&other));
    component.Owner().SetActive(false);
    // Switching on again doesn't resume the routine, so the counter stays at the 1 from before its
    // first wait.
    component.Owner().SetActive(true);
    World::Instance().Frame(0.5f);
    World::Instance().Frame(0.5f);
    EXPECT_EQ(other, 1);

    // A routine can catch what an inner one throws.
    bool caught = false;
    component.Start(component.Catches(&caught));
    World::Instance().Frame(0.05f);
    EXPECT_TRUE(caught);

    // A condition that throws ends the routine that waits for it.
    const RoutineHandle failing = component.Start(component.WaitsInVain());
    World::Instance().Frame(0.05f);
    EXPECT_FALSE(failing.IsRunning());
}

TEST_F(WorldTest, PlacesFollowTheParent) {
    Object& parent = Object::Create("parent");
    Object& child = Object::Create("child", &parent);
    // Two units ahead of the parent. A turn of 90 degrees about Y swings that point from Z to X,
    // so the child stands at X = 2.
    child.SetLocalPosition({0, 0, 2});
    // The version must change although only the parent is touched, so that whoever keeps something
    // derived from the child's place knows it is out of date.
    const auto before = child.PlaceVersion();
    parent.SetRotation(Quaternion::Euler(0, 90, 0));
    EXPECT_NE(child.PlaceVersion(), before);
    EXPECT_NEAR(child.Position().X, 2, 1e-5f);
    // The local place has to be worked out anew here. The old (0, 0, 2) without a parent would put
    // the child back on the Z axis.
    child.SetParent(nullptr, /*keepWorldPlace=*/true);
    EXPECT_NEAR(child.Position().X, 2, 1e-5f);
    EXPECT_NEAR(child.Forward().X, 1, 1e-5f);
}

TEST_F(WorldTest, TemplatesResolveReferencesBeforeAnyCreatedCall) {
    // "/" refers to the root, and "#B" to the first object of that name at any depth.
    const ParsedJson json = ParseJson(R"({
        "name": "root",
        "components": { "Recorder": { "Mark": "r", "Friend": "A/B", "Others": ["A", "#B"] } },
        "children": [ { "name": "A", "components": { "Recorder": { "Mark": "a", "Friend": "/" } },
                        "children": [ { "name": "B", "active": false, "components": { "Recorder": { "Mark": "b" } } } ] } ]
    })");
    ASSERT_TRUE(json) << json.Error;
    Object* root = Build(json.Value, nullptr, "test");
    // The root's friend is an object further down the tree, so the whole tree has to exist before
    // the first created call. B is inactive and therefore created but not enabled.
    EXPECT_EQ(events, "r:created with friend r:enabled a:created with friend a:enabled b:created ");
    const Recorder& recorder = *root->Get<Recorder>();
    EXPECT_EQ(recorder.Friend->Name, "B");
    ASSERT_EQ(recorder.Others.size(), 2u);
    EXPECT_EQ(recorder.Others[0]->Friend.Get(), root);

    // A reference into the cloned tree must lead to the copy's own B, not to that of the original.
    Object* copy = Clone(*root);
    EXPECT_EQ(copy->Get<Recorder>()->Friend.Get(), copy->Find("A/B"));
}

TEST_F(WorldTest, APartStaysAsTheIncludedPageHasChangedIt) {
    const std::string folder = Files::Data().string() + "/";
    Files::Write(folder + "part.json", R"({"components": {"Recorder": {}}, "children": [{}]})");
    // The page includes the part and takes its Recorder away with null; whole.json includes the
    // page in turn. Applying the part once more on top of the page would bring the Recorder back.
    Files::Write(folder + "page.json", R"({"children": [{"name": "Part", "include": ")" + folder +
                                           R"(part", "components": {"Recorder": null}}]})");
    Files::Write(folder + "whole.json", R"({"include": ")" + folder + R"(page"})");
    const Object& made = *Instantiate(folder + "whole")->Find("Part");
    EXPECT_FALSE(made.Get<Recorder>()) << "the page has taken the Recorder away";
    EXPECT_EQ(made.Children().size(), 1u) << "a second include of the part would add its child again";
}

TEST_F(WorldTest, ATemplateThatHoldsItselfComesToAnEnd) {
    const std::string file = Files::Data().string() + "/ring";
    Json children = Json::Array();
    // The template has itself as a child, so building it without a limit would never end. The test
    // asks only that an object comes back.
    children.Add(Json::Object({{"include", file}}));
    Files::Write(file + ".json", Json::Object({{"children", children}}).Text());
    EXPECT_TRUE(Instantiate(file));
}

TEST_F(WorldTest, AMissingTemplateIsNamed) {
    // Instantiate answers a missing template with null, while Make throws an error that carries
    // the template's name. Make also throws if the template is found but lacks the wanted
    // component.
    EXPECT_FALSE(Instantiate("widgets/none"));
    try {
        Make<Recorder>("widgets/none");
        FAIL();
    } catch (const std::logic_error& error) {
        EXPECT_NE(std::string(error.what()).find("widgets/none"), std::string::npos);
    }
    EXPECT_THROW(Make<Recorder>("widgets/halo"), std::logic_error) << "the halo has no Recorder";
}
