/*
 * Plays small scenes step by step and compares speeds, positions, contacts and ray hits with
 * numbers that can be worked out by hand. The fixture puts boxes into the one shared World, moves
 * it on and empties it when the test is over. Touches reach a test through a component that stores
 * them. Two quicker ways to cast rays are held against the plain one over a wavy mesh, and the
 * last tests check that an earlier scene doesn't change a later one.
 */
#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

#include <bit>

#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/physics/GroundPatch.h"
#include "engine/scene/World.h"

namespace engine {

struct Physics_ : testing::Test {
    // Without a mass the box gets no Body and stays put as ground, ramp or gate. The size is set
    // after the collider has been added, so Rebuild has to follow.
    Object& Box(Vector3 position, Vector3 size, float mass = 0, int layer = 0) {
        Object& object = Object::Create("box");
        object.SetPosition(position);
        object.SetLayer(layer);
        if (mass > 0) object.Add<Body>().SetMass(mass);
        object.Add<BoxCollider>().Size = size;
        object.Get<BoxCollider>()->Rebuild();
        return object;
    }
    // A frame lasts exactly one fixed step of 0.02 s, so frames and physics steps keep pace:
    // Steps(50) lets one second pass.
    void Steps(int count) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(Time::FixedStep);
    }
    // Objects go before the physics that holds their bodies is reset. As a destructor, this also
    // runs when a failed ASSERT leaves the test early.
    ~Physics_() override {
        World::Instance().Clear();
        Physics::Reset();
    }
};

struct TouchRecorder : Component {
    std::vector<Collider*> Entered;
    std::vector<Contact> Contacts;
    void OnTriggerEntered(Collider& other) override { Entered.push_back(&other); }
    void OnCollisionStarted(const Contact& contact) override { Contacts.push_back(contact); }
};

// The boxes start 0.2 m apart: 1.2 m between centres, less two halves of 0.5 m. At 0.5 m/s the gap
// closes in 0.4 s, about 20 of the 39 steps that the loop allows.
TEST_F(Physics_, AContactKnowsTheSpeedOfABodyThatTheGameMoves) {
    Object& driven = Box({0, 0, 0}, {1, 1, 1}, 5);
    Object& moved = Box({1.2f, 0, 0}, {1, 1, 1}, 5);
    auto& recorder = driven.Add<TouchRecorder>();
    driven.Get<Body>()->UseGravity = false;
    moved.Get<Body>()->SetKinematic(true);
    driven.Get<Body>()->SetVelocity({0.5f, 0, 20});
    for (int i = 1; i < 40 && recorder.Contacts.empty(); ++i) {
        // SetPosition is given no speed, so the physics must derive it from the move: 0.4 m in a
        // step of 0.02 s is 20 m/s. Otherwise the contact would report about 20 instead of less
        // than 1.
        moved.SetPosition({1.2f, 0, 20 * Time::FixedStep * static_cast<float>(i)});
        Steps(1);
    }
    ASSERT_EQ(recorder.Contacts.size(), 1u);
    EXPECT_LT(Length(recorder.Contacts[0].RelativeVelocity), 1) << "both bodies move ahead at 20 m/s";
}

// In half a second the box falls about 1.2 m of the 1.5 m below it, so the first check still sees
// free fall. The 200 steps that follow leave 4 s to land and come to rest.
TEST_F(Physics_, ABoxFallsAndRestsWithoutSinking) {
    Box({0, -0.5f, 0}, {20, 1, 20});
    Object& box = Box({0, 2, 0}, {1, 1, 1}, 5);
    Steps(25);  // half a second
    EXPECT_NEAR(box.Get<Body>()->Velocity().Y, -9.81f * 0.5f, 0.01f);
    Steps(200);
    EXPECT_NEAR(box.Position().Y, 0.5f, 0.02f);
    EXPECT_LT(Length(box.Get<Body>()->Velocity()), 0.01f);
}

TEST_F(Physics_, PushesDoWhatTheirKindSays) {
    struct Case {
        Push Kind;
        float Expected;
    };
    // On 4 kg, 10 as a force for one step gives 10 * 0.02 / 4 = 0.05 m/s, as an impulse 10 / 4 =
    // 2.5 m/s, and as a velocity 10 m/s whatever the mass.
    for (const Case& kind :
         {Case{Push::Force, 10 * Time::FixedStep / 4}, {Push::Impulse, 10.0f / 4}, {Push::Velocity, 10}}) {
        Object& box = Box({0, 0, 0}, {1, 1, 1}, 4);
        box.Get<Body>()->UseGravity = false;
        box.Get<Body>()->PushBy({10, 0, 0}, kind.Kind);
        Steps(1);
        EXPECT_NEAR(box.Get<Body>()->Velocity().X, kind.Expected, 1e-4f);
        // The next box starts in the same place and would collide with this one.
        box.DestroyNow();
    }
}

// Between two steps, a body's object stands where it is drawn, a little beside the body. A ray that is cast then must
// not move the body there.
TEST_F(Physics_, RaysBetweenStepsDontSlowABody) {
    Object& box = Box({0, 50, 0}, {1, 1, 1}, 5);
    box.Get<BoxCollider>()->Center = {0.3f, 0.2f, 0.1f};
    box.Get<BoxCollider>()->Rebuild();
    Body& body = *box.Get<Body>();
    body.UseGravity = false;
    body.SetVelocity({10, 0, 0});
    body.SetAngularVelocity({1, 2, 0.5f});
    Object& other = Box({0, -5, 0}, {1, 1, 1});
    for (int i = 0; i < 120; ++i) {
        // A ray asks where all objects stand only when the game has moved one of them.
        other.SetPosition({0, -5, static_cast<float>(i)});
        Physics::Ray({0, 0, 0}, {0, 1, 0}, 5);
        // Frames of 1/60 s and steps of 1/50 s end together only at every sixth frame. After the
        // others, the next ray is cast between two steps.
        World::Instance().Frame(1 / 60.0f);
    }
    EXPECT_NEAR(body.StepPosition().X, 20, 0.5f) << "2 seconds at 10 m/s";
}

TEST_F(Physics_, LocksHoldTheBody) {
    Object& box = Box({0, 0, 0}, {1, 1, 1}, 1);
    box.Get<Body>()->SetLocks(LockPositionX | LockPositionZ);
    box.Get<Body>()->PushBy({5, 0, 5}, Push::Impulse);
    Steps(10);
    EXPECT_EQ(box.Position().X, 0);
    EXPECT_EQ(box.Position().Z, 0);
    EXPECT_LT(box.Position().Y, -0.1f);
}

TEST_F(Physics_, CenterOfMassIsWhereItIsPut) {
    Object& box = Box({3, 5, 0}, {1, 1, 1}, 1);
    Body& body = *box.Get<Body>();
    body.SetCenterOfMass({0, -2, 0});
    Steps(1);
    EXPECT_NEAR(Distance(body.WorldCenterOfMass(), body.StepPosition() + Vector3{0, -2, 0}), 0, 1e-4f);
    EXPECT_NEAR(box.Position().X, 3, 1e-5f);
    body.SetAngularVelocity({0, 0, 1});
    // The point lies 2 m above the centre of mass, so a turn of 1 rad/s around z carries it
    // towards minus x at 1 * 2 m/s. The fall adds only to y.
    EXPECT_NEAR(body.PointVelocity(box.Position()).X, -2, 1e-2f);
}

// The car overlaps the gate for about 2 m, or 10 steps at 10 m/s, yet either side must be told of
// one entry.
TEST_F(Physics_, TriggersFireOncePerColliderThatEnters) {
    Object& gate = Box({0, 0, 0}, {4, 4, 1});
    gate.Get<BoxCollider>()->SetTrigger(true);
    TouchRecorder& atGate = gate.Add<TouchRecorder>();
    Object& car = Box({0, 0, -5}, {1, 1, 1}, 1);
    car.Get<Body>()->UseGravity = false;
    TouchRecorder& atCar = car.Add<TouchRecorder>();
    Steps(1);
    car.Get<Body>()->SetVelocity({0, 0, 10});
    Steps(100);
    ASSERT_EQ(atGate.Entered.size(), 1u);
    EXPECT_EQ(atGate.Entered[0], car.Get<BoxCollider>());
    ASSERT_EQ(atCar.Entered.size(), 1u);
    EXPECT_EQ(atCar.Entered[0], gate.Get<BoxCollider>());
    EXPECT_GT(car.Position().Z, 10) << "a trigger stops nothing";
    car.SetPosition({0, 0, 0});
    Steps(2);
    EXPECT_EQ(atGate.Entered.size(), 2u) << "a teleport into the gate counts, too";
}

// content/config/layers.json keeps the layer Opponent1 apart from itself, but not from Opponent2.
TEST_F(Physics_, LayersThatAreKeptApartPassThroughEachOther) {
    const int first = Physics::Layer("Opponent1"), second = Physics::Layer("Opponent2");
    Box({0, -0.5f, 0}, {20, 1, 20}, 0, first);
    Object& falls = Box({0, 1, 0}, {1, 1, 1}, 1, first);
    Object& lands = Box({5, 1, 0}, {1, 1, 1}, 1, second);
    Steps(100);
    EXPECT_LT(falls.Position().Y, -5);
    EXPECT_NEAR(lands.Position().Y, 0.5f, 0.02f);
}

TEST_F(Physics_, ContactsTellWhatWasMetAndHowFast) {
    Object& ground = Box({0, -0.5f, 0}, {20, 1, 20});
    Object& falling = Box({0, 3, 0}, {1, 1, 1}, 2);
    TouchRecorder& recorder = falling.Add<TouchRecorder>();
    Steps(60);
    ASSERT_FALSE(recorder.Contacts.empty());
    const Contact& contact = recorder.Contacts[0];
    EXPECT_EQ(contact.Other, ground.Get<BoxCollider>());
    EXPECT_EQ(contact.OtherBody, nullptr);
    // The normal points from what was met to the body that gets the report, here up from the
    // ground. A fall onto it counts as negative speed, about -7 m/s.
    EXPECT_NEAR(contact.Normal.Y, 1, 1e-3f);
    EXPECT_NEAR(contact.RelativeVelocity.Y, -std::sqrt(2 * 9.81f * 2.5f), 0.3f) << "after a fall of 2.5 m";
}

TEST_F(Physics_, ABodyRubsAlongWhatItTouches) {
    Box({0, -0.5f, 0}, {40, 1, 40});
    Body& below = *Box({0, 0.5f, 0}, {8, 1, 8}, 50).Get<Body>();
    Body& above = *Box({0, 1.5f, 0}, {1, 1, 1}, 1).Get<Body>();
    Steps(10);
    EXPECT_LT(above.Rubbing(), 0.1f);
    above.SetVelocity({6, 0, 0});
    Steps(1);
    EXPECT_NEAR(above.Rubbing(), 6, 0.5f);
    // The lower box hardly slides on the ground, so its value must come from the box on top: both
    // sides of a touch report the rubbing.
    EXPECT_NEAR(below.Rubbing(), 6, 0.5f);
    above.SetVelocity({6, 5, 0});
    Steps(3);
    EXPECT_EQ(above.Rubbing(), 0) << "the upper body is in the air";
}

static std::shared_ptr<Mesh> Hills() {
    auto mesh = std::make_shared<Mesh>();
    constexpr int Side = 40;
    for (int z = 0; z <= Side; ++z)
        for (int x = 0; x <= Side; ++x)
            mesh->Add(
                {{x * 1.0f - 20, std::sin(x * 0.7f) * std::cos(z * 0.5f), z * 1.0f - 20}, {0, 1, 0}, 0xffffffff, {}});
    for (std::uint32_t z = 0; z < Side; ++z)
        for (std::uint32_t x = 0; x < Side; ++x) {
            // Vertices lie in rows of 41, so b is next to a in the following row: x = 2, z = 1
            // gives a = 43 and b = 84. Both triangles run clockwise seen from above, which turns
            // their fronts up. The other way round, rays from above would pass through.
            const std::uint32_t a = z * (Side + 1) + x, b = a + Side + 1;
            mesh->Triangle(a, b, b + 1);
            mesh->Triangle(a, b + 1, a + 1);
        }
    return mesh;
}

TEST_F(Physics_, RaysMeetTheFrontOfThings) {
    Object& hills = Object::Create("hills");
    hills.Add<MeshCollider>().SetMesh(Hills());
    const RayHit hit = Physics::Ray({0.3f, 10, 0.2f}, {0, -1, 0}, 20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.Hit, hills.Get<MeshCollider>());
    EXPECT_GT(hit.Normal.Y, 0.5f);
    EXPECT_FALSE(Physics::Ray({0.3f, -10, 0.2f}, {0, 1, 0}, 20)) << "a ray from below passes through the ground";
    Box({0, 5, 0}, {1, 1, 1});
    Box({0, 3, 0}, {1, 1, 1}).Get<BoxCollider>()->SetTrigger(true);
    EXPECT_EQ(Physics::RayAll({0, 10, 0}, {0, -1, 0}, 20).size(), 2u);
    const auto all = Physics::RayAll({0, 10, 0}, {0, -1, 0}, 20, RayLayers, /*triggersToo=*/true);
    ASSERT_EQ(all.size(), 3u);
    // Nearer hits come first: the box's top is at 5.5, which is 4.5 m below the start, and the
    // trigger's is at 3.5.
    EXPECT_NEAR(all[0].Distance, 4.5f, 1e-3f);
    EXPECT_NEAR(all[1].Distance, 6.5f, 1e-2f);
}

// The quick rays of the wheels must see exactly what a plain ray sees.
TEST_F(Physics_, GroundPatchAgreesWithPlainRays) {
    Object::Create("hills").Add<MeshCollider>().SetMesh(Hills());
    Object& ramp = Box({2, 1, 3}, {4, 1, 4});
    ramp.SetRotation(Quaternion::Euler(20, 30, 0));
    Object& car = Box({-3, 2, 0}, {2, 1, 4}, 100);
    car.Get<Body>()->SetLocks(LockAll);
    Steps(1);
    Random random(7);
    GroundPatch patch;
    int met = 0, different = 0;
    for (int i = 0; i < 200; ++i) {
        const Quaternion turn = Quaternion::Euler(random.Range(-20.0f, 20.0f), random.Range(0.0f, 360.0f), 10);
        const Vector3 origin{random.Range(-8.0f, 8.0f), 4, random.Range(-8.0f, 8.0f)};
        // The region must enclose the rays. They are at most 5 m long, lean by little more than 20
        // degrees and start within 0.45 m of the origin.
        Bounds region;
        region.Add(origin + Vector3{-5, -6, -5});
        region.Add(origin + Vector3{5, 1, 5});
        const float right[] = {-0.2f, 0.1f, 0.2f}, forward[] = {0.4f, 0, -0.4f}, length[] = {5, 4, 3};
        // MostRight, MostForward and Longest repeat the largest amounts in the three arrays,
        // without sign, and have to change with them.
        const RayBundle rays{.Origin = origin,
                             .Right = turn * Vector3::Right,
                             .Forward = turn * Vector3::Forward,
                             .Direction = turn * -Vector3::Up,
                             .OffsetRight = right,
                             .OffsetForward = forward,
                             .Length = length,
                             .MostRight = 0.2f,
                             .MostForward = 0.4f,
                             .Longest = 5,
                             .LeastFacing = 1e-4f};
        GroundHit hits[3];
        patch.Update(region, RayLayers, /*own=*/nullptr);
        patch.Cast(rays, hits);
        for (int r = 0; r < 3; ++r) {
            const RayHit plain =
                Physics::Ray(origin + rays.Right * right[r] + rays.Forward * forward[r], rays.Direction, length[r]);
            // A negative Face means that the ray met nothing.
            if ((hits[r].Face >= 0) != static_cast<bool>(plain)) ++different;
            if (!plain || hits[r].Face < 0) continue;
            ++met;
            EXPECT_NEAR(hits[r].Distance, plain.Distance, 0.01f);
            EXPECT_EQ(patch.OwnerOf(hits[r].Face), plain.Hit);
            EXPECT_GT(Dot(patch.NormalOf(hits[r].Face), plain.Normal), 0.98f);
        }
    }
    EXPECT_GT(met, 300);
    EXPECT_LE(different, 2) << "only rays that graze an edge may differ";
}

TEST_F(Physics_, GroundPatchRefusesABundleThatItCannotHold) {
    const std::vector<float> offsets(GroundPatch::MostRays + 1, 1.0f);
    std::vector<GroundHit> hits(offsets.size());
    const RayBundle rays{{}, Vector3::Right, Vector3::Forward, -Vector3::Up, offsets, offsets, offsets, 1, 1, 1};
    EXPECT_THROW(GroundPatch().Cast(rays, hits), std::logic_error);
}

// After a step in which nothing fixed has moved, rays ask a map of the fixed world instead of the physics library.
TEST_F(Physics_, TheMapOfTheFixedWorldMissesNothing) {
    Object::Create("hills").Add<MeshCollider>().SetMesh(Hills());
    Box({2, 1, 3}, {4, 1, 4}).SetRotation(Quaternion::Euler(20, 30, 0));
    Box({-3, 2, 0}, {2, 1, 4}, 100).Get<Body>()->SetLocks(LockAll);
    // The seed starts anew in each call, so both calls cast the same 20,000 rays and the hits can
    // be compared one by one. A fifth of them point straight down.
    const auto look = [] {
        Random random(3);
        std::vector<RayHit> hits;
        for (int i = 0; i < 20'000; ++i) {
            const Vector3 from{random.Range(-12.0f, 12.0f), random.Range(-1.0f, 5.0f), random.Range(-12.0f, 12.0f)};
            const Quaternion turn = Quaternion::Euler(random.Range(-90.0f, 90.0f), random.Range(0.0f, 360.0f), 0);
            hits.push_back(Physics::Ray(from, i % 5 ? turn * Vector3::Forward : -Vector3::Up, i % 2 ? 6 : 40));
        }
        return hits;
    };
    Steps(1);
    // So far only the step in which the objects were new has run, so these rays go the plain way.
    // Two quiet steps then bring the map into use.
    const std::vector<RayHit> plain = look();
    Steps(2);
    const std::vector<RayHit> mapped = look();
    int met = 0, different = 0;
    for (std::size_t i = 0; i < plain.size(); ++i) {
        met += static_cast<bool>(plain[i]);
        const bool isSame = plain[i].Hit == mapped[i].Hit && std::abs(plain[i].Distance - mapped[i].Distance) < 0.01f;
        different += !isSame;
    }
    EXPECT_GT(met, 5000);
    EXPECT_LE(different, 4) << "only rays that graze an edge may differ";
    // A box that comes or moves later is seen where it is now.
    Object& late = Box({0, 20, 0}, {3, 1, 3});
    // No step runs between these changes and the rays. A stale map would miss the box here, and
    // below it would report 4.5 m instead of 2.5.
    EXPECT_EQ(Physics::Ray({0, 25, 0}, {0, -1, 0}, 10).Hit, late.Get<BoxCollider>());
    late.SetPosition({0, 22, 0});
    EXPECT_NEAR(Physics::Ray({0, 25, 0}, {0, -1, 0}, 10).Distance, 2.5f, 1e-3f);
}

TEST_F(Physics_, AFreshWorldHasTheUsualGravityAgain) {
    Box({0, 0, 0}, {1, 1, 1}, 3);
    Physics::SetGravity({0, 5, 0});
    Steps(1);
    // Clear alone has to bring the usual gravity back, as Reset doesn't run before the second
    // scene. With 5 upwards, the box would end about 2.5 m up instead of 4.9 m down.
    World::Instance().Clear();
    Object& box = Box({0, 0, 0}, {1, 1, 1}, 3);
    Steps(50);
    EXPECT_NEAR(box.Position().Y, -4.9f, 0.3f) << "after a second's fall";
}

TEST_F(Physics_, EqualScenesRunEqualToTheLastBit) {
    // Physics and seed start afresh in each run. The sum must be taken before Clear, which
    // destroys the objects that the pointers refer to.
    const auto run = [&](int boxes) {
        Physics::Reset();
        Object::Create("hills").Add<MeshCollider>().SetMesh(Hills());
        Random random(3);
        std::vector<Object*> all;
        for (int i = 0; i < boxes; ++i)
            all.push_back(&Box({random.Range(-5.0f, 5.0f), 3.0f + i, random.Range(-5.0f, 5.0f)}, {1, 1, 2}, 3));
        Steps(150);
        // Multiplying before adding makes the order of the values count. They enter as raw bits,
        // so a single different bit in one coordinate changes the sum.
        std::uint64_t sum = 17;
        for (Object* object : all)
            for (const float value : {object->Position().X, object->Position().Y, object->Position().Z})
                sum = sum * 1099511628211u + std::bit_cast<std::uint32_t>(value);
        World::Instance().Clear();
        return sum;
    };
    const std::uint64_t first = run(12);
    run(5);  // what ran before must not matter
    EXPECT_EQ(run(12), first);
}

}  // namespace engine
