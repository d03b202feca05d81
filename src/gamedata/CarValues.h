#pragma once

#include "engine/base/Curve.h"
#include "gamedata/CardAssetData.h"

namespace vexa {

// A tyre's grip on one kind of ground. It rises and falls with how much the tyre slips, along a curve that four numbers
// describe.
struct FrictionValues {
    // The ground on which the tyre has this grip. The grip forwards is the same on every ground, and has the name
    // "Forward".
    std::string Name;
    Vector4 BCDE;  // the curve's stiffness, shape, peak and curvature

    static void Describe(auto& type) {
        type.Field("Name", &FrictionValues::Name);
        type.Field("BCDE", &FrictionValues::BCDE);
    }
};

enum class WheelType { FWD, RWD, AWD, BIASED };
inline constexpr std::string_view WheelTypeNames[] = {"FWD", "RWD", "AWD", "BIASED"};
constexpr std::span<const std::string_view> NamesOf(WheelType) { return WheelTypeNames; }

// A car model as its file says, content/cars/<File>.json: its card, how it drives and how it looks. A new file is a new
// car. All cars of a model share these values, and nothing changes them while the game runs. The parts that a player
// has built in, and the paint that he has chosen, are kept elsewhere.
struct CarValues : CardAssetData {
    std::string File;
    CarClass Class = CarClass::Compact;
    BaseCar Base = BaseCar::Marlowe;  // its kind of body
    bool BotsDriveIt = true;          // in online races

    float CarMass = 500;  // kilograms; in a race the car weighs 1.4 times this
    Vector3 CenterOfMass{0, -0.2f, 0};
    float ChassisJointMaxZRotation = 3;  // degrees that the body may roll
    float DownForce = 100;               // presses the car down the more, the faster it drives
    // How fast the car turns at full lock, in radians a second. The curve runs over the car's speed, from 0 at a stand
    // to 1 at 150 km/h.
    Curve TurningSpeed;

    float EngineTorgue = 20000;  // newton metres; spelt "Torgue" in the car files, too
    Curve NewSpeedCurve;    // share of EngineTorgue that the engine gives, by km/h; the curve ends at the top speed
    Vector2 WheelPowers;    // share of the engine's torque on each rear wheel (x) and each front wheel (y)
    Curve HillBoostCurve;   // torque for each degree of slope, by share of the top speed
    Curve OffRoadSlowDown;  // how hard the car is braked beside the road, by share of the top speed
    float BumpyEffect = 0;  // how much bumpy ground shakes the car
    vexa::WheelType WheelType = vexa::WheelType::AWD;  // only a name: WheelPowers says which wheels are driven

    // The boost, which the player fires from a store that fills as he drives. With these defaults nobody would feel it:
    // every car's file sets much more torque and speed.
    float NoSAccel = 2;             // torque that the boost adds to the engine's
    float NoSTopSpeedPower = 1.5f;  // km/h that the boost adds to the top speed
    float MaxNoS = 100;             // a full store
    float RegenerateSpeed = 1;      // how fast the store fills

    // The tyres' grip forwards is the same on every ground. Their grip sideways has other values on each ground.
    FrictionValues ForwardFriction{"Forward", {12.5f, 2.05f, 0.92f, 0.97f}};
    std::vector<FrictionValues> Frictions = {
        {"TarmacDry", {12.5f, 2.05f, 0.92f, 0.97f}},
        {"TarmacWet", {13.2f, 2.35f, 0.82f, 1}},
        {"Gravel", {7, 1.65f, 0.6f, 0.4f}},
        {"Grass", {6, 1.3f, 0.45f, 0.4f}},
        {"Sand", {7, 1.2f, 0.5f, 0.5f}},
        {"Snow", {9, 1.1f, 0.5f, 0.9f}},
        {"Ice", {4, 2, 0.1f, 1}},
        {"Generic", {8, 1.9f, 0.8f, 0.99f}},
    };
    // How the front and rear tyres differ from the grip above. A ForceCoefficient multiplies the force with which a
    // tyre holds, and a SlipCoefficient multiplies how much it slips. A MaxForce is the most force with which a tyre
    // holds, in newtons; 0 sets no limit.
    float FrontForwardForceCoefficient = 1.7f;
    float FrontForwardSlipCoefficient = 0.6f;
    float FrontForwardMaxForce = 0;
    float FrontSideForceCoefficient = 1.4f;
    float FrontSideSlipCoefficient = 0.6f;
    float FrontSideMaxForce = 0;
    float RearForwardForceCoefficient = 1.7f;
    float RearForwardSlipCoefficient = 0.6f;
    float RearForwardMaxForce = 0;
    float RearSideForceCoefficient = 1.4f;
    float RearSideSlipCoefficient = 0.6f;
    float RearSideMaxForce = 0;

    float WheelMass = 125;      // kilograms
    float WheelRadius = 0.55f;  // metres
    float WheelWidth = 0.5f;    // metres
    Vector3 FrontLeftWheelPos;
    Vector3 FrontRightWheelPos;
    Vector3 RearLeftWheelPos;
    Vector3 RearRightWheelPos;

    float FrontSpringMaxForce = 35000;  // newtons
    float RearSpringMaxForce = 35000;
    float FrontSpringTravel = 0.65f;  // metres
    float RearSpringTravel = 0.65f;
    // The force of a spring, as a share of its SpringMaxForce. The curve runs over how far the spring is pressed
    // together, as a share of its SpringTravel.
    Curve SpringForceCurve;
    // The dampers brake a spring by its speed, along DampingCurve. These are factors on the curve: Bump while the
    // spring is pressed together, Rebound while it stretches.
    float FrontBump = 1200;
    float FrontRebound = 1050;
    float RearBump = 1200;
    float RearRebound = 1050;
    Curve DampingCurve;

    // Templates of the body and the wheels. Without them, the game builds both from the design in the car's file.
    std::string CarChassis;
    std::string GhostCarChassis;
    std::string FrontLeftWheel;
    std::string FrontRightWheel;
    std::string RearLeftWheel;
    std::string RearRightWheel;
    // The car's own paints. CarColorRed covers the car where its skin's picture is red, and so on.
    Color CarColorRed{0, 0, 0, 0};
    Color CarColorGreen{0, 0, 0, 0};
    Color CarColorBlue{0, 0, 0, 0};
    // Where the rush of air is shown when the car drives at its top speed: metres from the car, so 15 ahead of it.
    Vector3 CarChassisEffectsPosition{0, 0, 15};

    std::string Name() const override;
    std::string Description() const override;
    // How high its springs lift the car, in metres: the mean of front and rear.
    float CarHeight() const { return (RearSpringTravel + FrontSpringTravel) * 0.5f; }

    static void Describe(auto& type) {
        CardAssetData::Describe(type);
        type.Field("File", &CarValues::File);
        type.Field("Class", &CarValues::Class);
        type.Field("Base", &CarValues::Base);
        type.Field("BotsDriveIt", &CarValues::BotsDriveIt);
        type.Field("CarMass", &CarValues::CarMass);
        type.Field("ChassisJointMaxZRotation", &CarValues::ChassisJointMaxZRotation);
        type.Field("EngineTorgue", &CarValues::EngineTorgue);
        type.Field("DownForce", &CarValues::DownForce);
        type.Field("WheelType", &CarValues::WheelType);
        type.Field("WheelPowers", &CarValues::WheelPowers);
        type.Field("FrontForwardForceCoefficient", &CarValues::FrontForwardForceCoefficient);
        type.Field("FrontForwardSlipCoefficient", &CarValues::FrontForwardSlipCoefficient);
        type.Field("FrontForwardMaxForce", &CarValues::FrontForwardMaxForce);
        type.Field("FrontSideForceCoefficient", &CarValues::FrontSideForceCoefficient);
        type.Field("FrontSideSlipCoefficient", &CarValues::FrontSideSlipCoefficient);
        type.Field("FrontSideMaxForce", &CarValues::FrontSideMaxForce);
        type.Field("RearForwardForceCoefficient", &CarValues::RearForwardForceCoefficient);
        type.Field("RearForwardSlipCoefficient", &CarValues::RearForwardSlipCoefficient);
        type.Field("RearForwardMaxForce", &CarValues::RearForwardMaxForce);
        type.Field("RearSideForceCoefficient", &CarValues::RearSideForceCoefficient);
        type.Field("RearSideSlipCoefficient", &CarValues::RearSideSlipCoefficient);
        type.Field("RearSideMaxForce", &CarValues::RearSideMaxForce);
        type.Field("TurningSpeed", &CarValues::TurningSpeed);
        type.Field("WheelMass", &CarValues::WheelMass);
        type.Field("WheelRadius", &CarValues::WheelRadius);
        type.Field("WheelWidth", &CarValues::WheelWidth);
        type.Field("FrontSpringMaxForce", &CarValues::FrontSpringMaxForce);
        type.Field("RearSpringMaxForce", &CarValues::RearSpringMaxForce);
        type.Field("FrontSpringTravel", &CarValues::FrontSpringTravel);
        type.Field("RearSpringTravel", &CarValues::RearSpringTravel);
        type.Field("SpringForceCurve", &CarValues::SpringForceCurve);
        type.Field("FrontBump", &CarValues::FrontBump);
        type.Field("FrontRebound", &CarValues::FrontRebound);
        type.Field("RearBump", &CarValues::RearBump);
        type.Field("RearRebound", &CarValues::RearRebound);
        type.Field("DampingCurve", &CarValues::DampingCurve);
        type.Field("CarChassis", &CarValues::CarChassis);
        type.Field("GhostCarChassis", &CarValues::GhostCarChassis);
        type.Field("FrontLeftWheel", &CarValues::FrontLeftWheel);
        type.Field("FrontRightWheel", &CarValues::FrontRightWheel);
        type.Field("RearLeftWheel", &CarValues::RearLeftWheel);
        type.Field("RearRightWheel", &CarValues::RearRightWheel);
        type.Field("CarColorRed", &CarValues::CarColorRed);
        type.Field("CarColorGreen", &CarValues::CarColorGreen);
        type.Field("CarColorBlue", &CarValues::CarColorBlue);
        type.Field("NewSpeedCurve", &CarValues::NewSpeedCurve);
        type.Field("CenterOfMass", &CarValues::CenterOfMass);
        type.Field("FrontLeftWheelPos", &CarValues::FrontLeftWheelPos);
        type.Field("FrontRightWheelPos", &CarValues::FrontRightWheelPos);
        type.Field("RearLeftWheelPos", &CarValues::RearLeftWheelPos);
        type.Field("RearRightWheelPos", &CarValues::RearRightWheelPos);
        type.Field("NoSAccel", &CarValues::NoSAccel);
        type.Field("NoSTopSpeedPower", &CarValues::NoSTopSpeedPower);
        type.Field("MaxNoS", &CarValues::MaxNoS);
        type.Field("RegenerateSpeed", &CarValues::RegenerateSpeed);
        type.Field("OffRoadSlowDown", &CarValues::OffRoadSlowDown);
        type.Field("BumpyEffect", &CarValues::BumpyEffect);
        type.Field("HillBoostCurve", &CarValues::HillBoostCurve);
        type.Field("ForwardFriction", &CarValues::ForwardFriction);
        type.Field("Frictions", &CarValues::Frictions);
        type.Field("CarChassisEffectsPosition", &CarValues::CarChassisEffectsPosition);
    }
};

}  // namespace vexa
