#pragma once

#include <span>
#include <string_view>

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// The kind of a car's boost. A boost takes its power from a store. With DriftNoS, this store fills only while the car
// drifts. With every other kind, it fills by itself as time passes. The kind also decides which flames come out of the
// exhaust: NoS and DriftNoS have the same flames, and Kers and KersFull have others. None means that the car has no
// boost.
enum class NosType { Kers, KersFull, NoS, DriftNoS, None };
inline constexpr std::string_view NosTypeNames[] = {"Kers", "KersFull", "NoS", "DriftNoS", "None"};
constexpr std::span<const std::string_view> NamesOf(NosType) { return NosTypeNames; }

enum class NosState {
    Ready,         // the store holds enough for a boost
    Using,         // the car boosts
    UsingSpecial,  // the car boosts because StartSpecialBoost was called
    NotReady,      // the store doesn't hold enough
    // No car stays in this state. SetNoSState(Checking) looks into the store, and makes the state Ready or NotReady.
    Checking,
};

// A car's boost. The driver fires it from a store that fills as he drives. Each boost takes the same amount from the
// store: a chunk.
class CarBoost {
public:
    explicit CarBoost(Drv_CarControllerV3& car) : _car(car) {}

    float MaxNos = 100;         // a full store
    int NosChuncks = 3;         // in a full store
    float NoSConsumption = 25;  // taken from the store in each second of a boost
    // How fast the store fills. Each of the car's four wheels adds this much in a second.
    float NoSRegenerateSpeed = 1;
    // What a boost adds to the engine's torque, and to the top speed in km/h. Each car sets its own values, such as
    // 160 and 34.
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

    // Starts a stronger boost, even when the store holds less than a chunk. The chunk is taken at the boost's end.
    void StartSpecialBoost(float seconds);
    // Called in each step: adds a little to the store, but with DriftNoS only while the car drifts.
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
