#include "vehicle/assembly/CarValueControl.h"

#include <cmath>

#include "engine/base/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/body/CarPaint.h"
#include "vehicle/body/DriverLoader.h"
#include "vehicle/drive/BoostFill.h"
#include "vehicle/drive/CenterOfMass.h"
#include "vehicle/drive/Drv_Chassis.h"
#include "vehicle/drive/TuningCalculator.h"
#include "vehicle/drive/parts/CarExhaustSpot.h"
#include "vehicle/drive/parts/EngineSoundController.h"
#include "vehicle/effects/CarChassisEffects.h"
#include "vehicle/effects/CarOutEffect.h"
#include "vehicle/effects/KeepClearOfCar.h"

namespace vexa {

// CarValues are the numbers of a car's model. PartsHandler gives factors by which many of them are multiplied: the
// better the parts of the car, the larger the factors. An opponent's car has some more factors, whose names begin with
// "Ai".

static RegisterComponent<CarValueControl> registered("CarValueControl");

void CarValueControl::SetMass(Body& body, float mass) {
    body.SetMass(TuningCalculator::DrivenMass(mass));
    // The inertia of pitch, yaw and roll, for each kilogram. If the inertia followed from the body's flat shape, the
    // car would rock on its springs.
    body.SetInertia(Vector3{1.15f, 1.25f, 0.65f} * body.Mass);
}

void CarValueControl::ChangeCarValues(const CarValues& values, const CarPartBuild& build, double attributeFactor) {
    ChangeCarValues(values, build.Car ? build.Car->Look() : CarLook(), build.GetBuildAttributes(attributeFactor));
}

void CarValueControl::ChangeCarValues(const CarValues& values, const CarLook& look, AttributeData attributes) {
    Values = &values;
    Look = look;
    PartsHandler.Attributes = attributes;
    AssembleCar(values);
    DestroyPreviousCar();
}

void CarValueControl::ChangeDrivingStyle(vexa::DrivingStyle style) {
    DrivingStyle = style;
    inspCarController->Steering.CarDriving = style;
}

void CarValueControl::UpdateAiDifficult(float difficulty) {
    CurrentAiDifficult = difficulty;
    const float forEngine = (difficulty - 1) * 0.5f + 1;  // changes half as much as the grip
    inspCarController->Engine.engineTorque = AiMotorTorgue * Values->EngineTorgue * forEngine;
    GetSuspensionHandling().UpdateSuspensionGrip(*Values, PartsHandler.GetHandlingValue() * AiFriction * difficulty);
}

SuspensionHandling& CarValueControl::GetSuspensionHandling() {
    if (_suspensionHandling.WheelColliderScripts.empty()) {
        const Drv_CarControllerV3& car = *inspCarController;
        const Ref<WheelController> wheels[] = {car.FrontLeftWheelCollider, car.FrontRightWheelCollider,
                                               car.RearLeftWheelCollider, car.RearRightWheelCollider};
        for (int i = 0; i < 4; ++i) {
            wheels[i]->wheelPlace = static_cast<WheelPlace>(i);
            _suspensionHandling.WheelColliderScripts.push_back(wheels[i]);
        }
    }
    return _suspensionHandling;
}

void CarValueControl::AssembleCar(const CarValues& values) {
    Drv_CarControllerV3& car = *inspCarController;
    const float handling = PartsHandler.GetHandlingValue();
    if (auto* out = Owner().Get<CarOutEffect>()) out->MyStart();
    if (car.IsLocal) ChooseCamera();

    SetGrip(values, handling);
    car.Steering.CarDriving = DrivingStyle;
    car.Steering.TurningSpeed = values.TurningSpeed;
    SetCarWheels(values);
    SetMass(car.rigid(), IsPlayer() ? values.CarMass : values.CarMass * AiCarMass);
    // The wheels get their sizes before SetSuspensions, which spreads each wheel's rays by the wheel's size.
    SetWheelSizes(values, handling);
    GetSuspensionHandling().SetSuspensions(values, handling, !IsPlayer(), AiFriction);
    SetEngine(values);
    for (Drv_WheelCollider* wheel : car.allWheelColliders) wheel->MyStart();
    car.SetWheelTypeChoise(values.WheelType);
    SetBoost(values);
    if (car.EngineSoundController) car.EngineSoundController->UseEngineOf(values.Class, car.Engine.maxspeed);

    MakeChassis(values);
    CarPaint::ApplyDefaultCosmetics(values, Look, *InstantiatedCarChassis);
    if (auto* driver = InstantiatedCarChassis->GetInChildren<DriverLoader>()) driver->MyStart(DriversAvatar);
    car.CarExhaustSpot = InstantiatedCarChassis->GetInChildren<CarExhaustSpot>();
    if (CenterOfMass* center = car.COM()) center->SetCenterOfMassOffset(values.CenterOfMass);
    SetChassisEffects(values);
    car.rigid().SetLocks(HeldOnTheGrid);  // until the driver gets control of the car
    car.StartEngine();
}

void CarValueControl::SetGrip(const CarValues& values, float handling) {
    CarGrip& grip = inspCarController->Grip;
    grip.FrictionCurves.clear();
    for (const FrictionValues& friction : values.Frictions) grip.FrictionCurves.emplace_back(friction);
    grip.ForwardFrictionPreset = FrictionPreset(values.ForwardFriction);
    grip.downForce = values.DownForce * handling;
    grip.BumpyEffect = values.BumpyEffect;
    grip.OffRoadSlowDownForce = values.OffRoadSlowDown;
}

void CarValueControl::SetEngine(const CarValues& values) {
    CarEngine& engine = inspCarController->Engine;
    engine.engineTorque = values.EngineTorgue * (IsPlayer() ? 1 : AiMotorTorgue);
    engine.engineTorqueCurve = TuningCalculator::GetSpeedCurve(values.NewSpeedCurve, PartsHandler.GetSpeedValue(),
                                                               PartsHandler.GetAccelerationValue());
    engine.WheelPowers = values.WheelPowers;
    engine.HillBoostCurve = values.HillBoostCurve;
    // The curve gives the torque for each speed: the `Time` of a key is in km/h. The last key stands at the top speed.
    // The effects of the top speed begin a little earlier, at the key before it.
    const std::vector<Curve::Key>& keys = engine.engineTorqueCurve.Keys;
    if (keys.empty()) return;
    engine.maxspeed = keys.back().Time;
    engine.LowerMaxSpeed = keys.size() > 1 ? keys[keys.size() - 2].Time : engine.maxspeed;
}

void CarValueControl::ChooseCamera() {
    if (CameraType == CloseCamera)
        SetCamera(PrefabFollowCloseCamera);
    else if (CameraType == FarCamera)
        SetCamera(PrefabFollowFarCamera);
    else
        UsingCamera = Camera::Main();
}

void CarValueControl::SetCamera(const std::string& rig) {
    if (rig.empty()) return;
    if (Object* before = Owner().Find("CameraRig")) before->DestroyNow();
    if (Camera* main = Camera::Main()) main->Owner().SetActive(false);
    Object* made = Instantiate(rig, &Owner());
    if (!made) return;
    made->Name = "CameraRig";
    UsingCamera = made->GetInChildren<Camera>();
    if (auto* follow = made->GetInChildren<FollowCamera>()) follow->AddTarget(Owner());
}

void CarValueControl::SetCarWheels(const CarValues& values) {
    Drv_CarControllerV3& car = *inspCarController;
    Ref<Object>* shown[] = {&car.FrontLeftWheelTransform, &car.FrontRightWheelTransform, &car.RearLeftWheelTransform,
                            &car.RearRightWheelTransform};
    for (WheelController* wheel : GetSuspensionHandling().WheelColliderScripts) {
        Ref<Object>& visual = *shown[static_cast<std::size_t>(wheel->wheelPlace)];
        if (visual) _previousCarParts.push_back(visual);  // destroyed once the new car is whole
        Object& made = CarModels::MakeWheel(values, wheel->wheelPlace, *inspWheelsParent);
        made.SetLocalPosition(CarModels::WheelPosition(values, wheel->wheelPlace));
        visual = &made;
        wheel->wheel.visual = &made;
        wheel->Drv_wheelcollider()->Effects.SetWheelSmokeParticle(made, values.WheelRadius);
    }
}

// The better a car handles, the heavier and broader are its wheels. A heavy wheel doesn't start to spin so easily, and
// a broad one touches more of the ground.
void CarValueControl::SetWheelSizes(const CarValues& values, float handling) {
    for (WheelController* wheel : GetSuspensionHandling().WheelColliderScripts) {
        wheel->wheel.mass = handling * values.WheelMass;
        wheel->wheel.width = handling * values.WheelWidth;
        wheel->wheel.tireRadius = values.WheelRadius;
        wheel->scanIgnoreLayer = Owner().Layer();
    }
}

void CarValueControl::SetBoost(const CarValues& values) {
    Drv_CarControllerV3& car = *inspCarController;
    const bool hasBoost = PartsHandler.Attributes.Boost >= CarValuesPartsHandling::StatsMin();
    if (!hasBoost) {
        car.Boost.SetNoSType(NosType::None);
        return;
    }
    const float boost = PartsHandler.GetBoostValue();
    car.Boost.NoSAccelPower = boost * values.NoSAccel;
    car.Boost.NoSTopSpeedPower = boost * values.NoSTopSpeedPower;
    car.Boost.MaxNos = boost * values.MaxNoS;
    car.Boost.SetNoS(0);
    const BoostFill& fill = BoostFill::Of(values.Class);
    car.Boost.SetNoSType(fill.Type);
    // In spite of its name, BoosRegenerateTimer is a factor.
    car.Boost.NoSRegenerateSpeed = boost * values.RegenerateSpeed * BoosRegenerateTimer * fill.Speed;
    car.Boost.SetNosChuckSize(CarBoost::EvenShare);  // each use of the boost takes an even share of MaxNos
}

void CarValueControl::MakeChassis(const CarValues& values, bool isPreview) {
    Drv_CarControllerV3& car = *inspCarController;
    if (InstantiatedCarChassis) {
        _previousCarParts.push_back(InstantiatedCarChassis);
        InstantiatedCarChassis->SetActive(false);
    }
    Object& body = CarModels::MakeBody(values, *car.chassis);
    body.SetLocalPosition({0, -CarModels::RideHeight(values), 0});
    InstantiatedCarChassis = &body;
    if (Drv_Chassis* chassis = car.ChassisScript()) {
        chassis->ChassisJointMaxZRotation = values.ChassisJointMaxZRotation;
        chassis->MyStart(isPreview);
    }
}

// The object CarShadow goes with the car over the ground. It shows the shadow, and the dust that the wheels raise.
void CarValueControl::SetChassisEffects(const CarValues& values) {
    if (CarShadow) CarShadow->Destroy();
    const bool hasShadow = !Application::IsHeadless() && !CarShadowPrefab.empty();
    CarShadow = hasShadow ? Instantiate(CarShadowPrefab) : nullptr;
    if (CarShadow) {
        // As large as the body, which reaches beyond the middles of the wheels.
        const Vector3 across = values.FrontRightWheelPos - values.RearLeftWheelPos;
        const Vector2 size{std::abs(across.X) + 1.3f, std::abs(across.Z) + 2.5f};
        if (auto* effects = CarShadow->Get<CarChassisEffects>())
            effects->MyStart(*inspCarController, values.CarChassisEffectsPosition, size);
    }
    Object& dustParent = CarShadow ? *CarShadow : Owner();
    for (Drv_WheelCollider* wheel : inspCarController->allWheelColliders) wheel->Effects.SetParticleEffects(dustParent);
    // Neither the smoke of the tyres nor the dust hides the car.
    KeepClearOfCar(values, *InstantiatedCarChassis, {inspWheelsParent, CarShadow});
}

void CarValueControl::DestroyPreviousCar() {
    for (const Ref<Object>& part : _previousCarParts)
        if (part) part->Destroy();
    _previousCarParts.clear();
}

}  // namespace vexa
