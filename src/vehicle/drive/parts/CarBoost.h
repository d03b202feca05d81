#pragma once

#include <span>
#include <string_view>

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// DriftNoS fills only while the car drifts, every other kind with time. None is a car without boost.
enum class NosType { Kers, KersFull, NoS, DriftNoS, None };
inline constexpr std::string_view NosTypeNames[] = {"Kers", "KersFull", "NoS", "DriftNoS", "None"};
constexpr std::span<const std::string_view> NamesOf(NosType) { return NosTypeNames; }

enum class NosState {
    Ready,  // a chunk is in store
    Using,
    NotReady,
    Checking,      // a request to SetNoSState, which makes it Ready or NotReady
    UsingSpecial,  // see StartSpecialBoost
};

// A car's store of boost, which is used a chunk at a time.
class CarBoost {
public:
    explicit CarBoost(Drv_CarControllerV3& car) : _car(car) {}

    float MaxNos = 100;  // a full store
    int NosChuncks = 3;
    float NoSConsumption = 25;                                  // used in a second
    float NoSRegenerateSpeed = 1;                               // filled in a second, by each of the four wheels
    float NoSAccelPower = 2;                                    // added to the engine's torque; cars set some 200
    float NoSTopSpeedPower = 1.5f;                              // added to the top speed, in km/h
    float SpecialBoostAccel = 1000, SpecialBoostTopspeed = 40;  // the same for a special boost

    // How much boost one use takes.
    float NosChuckSize();
    static constexpr float EvenShare = -1;  // as a chunk's size: `NosChuncks` of them fill the store
    void SetNosChuckSize(float size) { _nosChuckSize = size < 0 ? MaxNos / static_cast<float>(NosChuncks) : size; }
    float NoS() const { return _noS; }
    void SetNoS(float amount);  // while nobody may control the car, its store stays as it is
    NosState NoSState() const { return _nosState; }
    void SetNoSState(NosState state);
    NosType NoSType() const { return _noSType; }
    void SetNoSType(NosType type) { _noSType = type; }
    bool useNOS() const { return _noSType != NosType::None; }
    bool IsBoosting() const { return _nosState == NosState::Using || _nosState == NosState::UsingSpecial; }
    void AddChuckBoost(float chunks) { SetNoS(_noS + NosChuckSize() * chunks); }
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
    float _nosChuckSize = EvenShare;  // until it is first asked for
    NosType _noSType = NosType::None;
    NosState _nosState = NosState::NotReady;
};

}  // namespace vexa
