#pragma once

#include <span>
#include <string_view>

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// The kind of a car's boost. DriftNoS fills only while the car drifts, every other kind with time. Kers and KersFull
// work alike. NoS and DriftNoS show other flames at the exhaust than Kers. None is a car without boost.
enum class NosType { Kers, KersFull, NoS, DriftNoS, None };
inline constexpr std::string_view NosTypeNames[] = {"Kers", "KersFull", "NoS", "DriftNoS", "None"};
constexpr std::span<const std::string_view> NamesOf(NosType) { return NosTypeNames; }

enum class NosState {
    Ready,         // the store holds enough for a boost
    Using,         // the car boosts
    UsingSpecial,  // it boosts as StartSpecialBoost says
    NotReady,
    Checking,  // only for SetNoSState, which makes it Ready or NotReady
};

// A car's boost. The driver fires it from a store that fills as he drives. Each boost takes the same amount from the
// store: a chunk.
class CarBoost {
public:
    explicit CarBoost(Drv_CarControllerV3& car) : _car(car) {}

    float MaxNos = 100;            // a full store
    int NosChuncks = 3;            // in a full store
    float NoSConsumption = 25;     // taken from the store in each second of a boost
    float NoSRegenerateSpeed = 1;  // what each of the four wheels adds to the store in a second
    // What a boost adds to the engine's torque, and to the top speed in km/h. Each car sets its own values.
    float NoSAccelPower = 2, NoSTopSpeedPower = 1.5f;
    // What a special boost adds to the engine's torque and to the top speed. All cars have the same values.
    float SpecialBoostAccel = 1000, SpecialBoostTopspeed = 40;

    // The amount in a chunk.
    float NosChuckSize() const { return _nosChuckSize; }
    // Given to SetNosChuckSize in place of a size: it divides a full store into `NosChuncks` equal chunks.
    static constexpr float EvenShare = -1;
    void SetNosChuckSize(float size) { _nosChuckSize = size < 0 ? MaxNos / static_cast<float>(NosChuncks) : size; }

    // The amount in the store. SetNoS changes it only while the car may be controlled.
    float NoS() const { return _noS; }
    void SetNoS(float amount);
    void AddChuckBoost(float chunks) { SetNoS(_noS + NosChuckSize() * chunks); }

    NosState NoSState() const { return _nosState; }
    void SetNoSState(NosState state);
    NosType NoSType() const { return _noSType; }
    void SetNoSType(NosType type) { _noSType = type; }
    bool useNOS() const { return _noSType != NosType::None; }
    bool IsBoosting() const { return _nosState == NosState::Using || _nosState == NosState::UsingSpecial; }

    // A stronger boost, however little is in the store. At its end it takes a chunk.
    void StartSpecialBoost(float seconds);
    // Called in each step. Fills the store with time; with DriftNoS only while the car drifts.
    void Fill();
    // Called in each step: starts a boost when the driver asks and a chunk is there.
    void CheckBoost();

private:
    Routine UseBoost();
    Routine UseSpecialBoost(float seconds);

    Drv_CarControllerV3& _car;
    float _noS = 0;
    float _nosChuckSize = MaxNos / static_cast<float>(NosChuncks);
    NosType _noSType = NosType::None;
    NosState _nosState = NosState::NotReady;
};

}  // namespace vexa
