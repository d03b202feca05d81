/*
 * Checks the values of a car and replaces unusable ones in place, with one message for each rule
 * that was broken. Two tables hold the rules for single numbers and for curves, and a loop runs
 * through each. Driven wheels and wheel places depend on several values at once, so they are
 * tested separately at the end. An empty result means that nothing was changed.
 */
#include "gamedata/CarCheck.h"

#include <fmt/format.h>

#include <algorithm>

namespace vexa {

namespace {

// A value outside `Least` to `Most` is replaced by `Otherwise`.
struct NumberRule {
    const char* Name;
    // A pointer to a member, so that one loop can read and replace whichever value the rule is
    // about.
    float CarValues::* Field;
    float Least, Most, Otherwise;
};
// Both limits are themselves allowed. Otherwise must lie within them, or a second check would
// report the replacement.
constexpr NumberRule Numbers[] = {
    {"CarMass", &CarValues::CarMass, 100, 5000, 500},
    {"EngineTorgue", &CarValues::EngineTorgue, 100, 10000, 1000},
    {"WheelMass", &CarValues::WheelMass, 1, 500, 60},
    {"WheelRadius", &CarValues::WheelRadius, 0.15f, 1.5f, 0.42f},
    {"WheelWidth", &CarValues::WheelWidth, 0.05f, 1.5f, 0.3f},
    {"FrontSpringMaxForce", &CarValues::FrontSpringMaxForce, 3000, 200000, 30000},
    {"RearSpringMaxForce", &CarValues::RearSpringMaxForce, 3000, 200000, 30000},
    {"FrontSpringTravel", &CarValues::FrontSpringTravel, 0.05f, 2, 0.36f},
    {"RearSpringTravel", &CarValues::RearSpringTravel, 0.05f, 2, 0.36f},
    {"FrontSideForceCoefficient", &CarValues::FrontSideForceCoefficient, 0.2f, 10, 3},
    {"RearSideForceCoefficient", &CarValues::RearSideForceCoefficient, 0.2f, 10, 3},
    {"FrontSideSlipCoefficient", &CarValues::FrontSideSlipCoefficient, 0.05f, 5, 0.6f},
    {"RearSideSlipCoefficient", &CarValues::RearSideSlipCoefficient, 0.05f, 5, 0.6f},
};

struct CurveRule {
    const char* Name;
    Curve CarValues::* Field;
    Curve Otherwise;
};
const CurveRule Curves[] = {
    {"NewSpeedCurve", &CarValues::NewSpeedCurve, {{0, 1}, {110, 0.5f}, {135, 0}}},
    {"TurningSpeed", &CarValues::TurningSpeed, {{0, 1.8f}, {1, 0.7f}}},
    {"SpringForceCurve", &CarValues::SpringForceCurve, {{0, 0}, {1, 1}}},
    {"DampingCurve", &CarValues::DampingCurve, {{0, 0}, {100, 400}}},
};

// Two keys with the same time still count as in order; only a later key with a smaller time fails.
bool IsInOrder(const Curve& curve) {
    return curve.Keys.size() >= 2 && std::is_sorted(curve.Keys.begin(), curve.Keys.end(),
                                                    [](const auto& a, const auto& b) { return a.Time < b.Time; });
}

}  // namespace

Problems RepairCarValues(CarValues& values) {
    Problems problems;
    const std::string file = "cars/" + values.File + ".json: ";
    for (const NumberRule& rule : Numbers) {
        float& value = values.*rule.Field;
        // A NaN fails these comparisons and is replaced, too. A CarMass of 50 becomes 500, not the
        // nearest limit, 100.
        if (value >= rule.Least && value <= rule.Most) continue;
        problems.push_back(
            fmt::format("{}{}: {} lies outside {} to {}", file, rule.Name, value, rule.Least, rule.Most));
        // Comes after the message, which quotes the old value.
        value = rule.Otherwise;
    }
    for (const CurveRule& rule : Curves) {
        if (IsInOrder(values.*rule.Field)) continue;
        problems.push_back(fmt::format("{}{}: needs two keys or more, in order of their time", file, rule.Name));
        values.*rule.Field = rule.Otherwise;
    }
    // Only the sum counts: 0 and 1 pass, while 0 and 0 become 0.5 each.
    if (values.WheelPowers.X + values.WheelPowers.Y <= 0) {
        problems.push_back(file + "WheelPowers: no wheel is driven");
        values.WheelPowers = {0.5f, 0.5f};
    }
    // Left must have the smaller X and front the larger Z, so swapped wheels give a negative
    // difference and fail like wheels that are too close. All four places are replaced together,
    // which keeps them symmetric: 1.76 apart in X and 2.7 in Z.
    if (values.FrontRightWheelPos.X - values.FrontLeftWheelPos.X < 0.5f ||
        values.FrontLeftWheelPos.Z - values.RearLeftWheelPos.Z < 0.5f) {
        problems.push_back(file + "FrontLeftWheelPos: the wheels stand in one another's place");
        const float hub = 0.2f;
        values.FrontLeftWheelPos = {-0.88f, hub, 1.35f};
        values.FrontRightWheelPos = {0.88f, hub, 1.35f};
        values.RearLeftWheelPos = {-0.88f, hub, -1.35f};
        values.RearRightWheelPos = {0.88f, hub, -1.35f};
    }
    return problems;
}

}  // namespace vexa
