#include "vehicle/drive/Drv_CarInputControls.h"

#include <fmt/format.h>

// A sample says what the driver does at one moment. Usually the car obeys the newest one. In an online race it may obey
// a little later: then each sample waits for that time, and the car gets the mean of all that have become due.
//
// The waiting samples lie in _inputs, a ring: after its last slot comes the first again. New samples go to
// _inputsAddPos, and the oldest one lies at _inputsGetPos. `InUse` says that a slot holds a sample that waits.
namespace vexa {

void Drv_CarInputControls::Inputs::Set(float gas, float boost, float steer, float brake) {
    if (InUse) LogError("Drv_CarInputControls::Inputs::Set(): Overwriting input object already in use.");
    GasInput = gas;
    BoostInput = boost;
    SteerInput = steer;
    BrakeInput = brake;
    Timestamp = Time::Now();
    InUse = true;
}

// Sets a sample that may be in use. `Set` alone would log an error about that.
static void Overwrite(Drv_CarInputControls::Inputs& sample, float gas, float boost, float steer, float brake) {
    sample.InUse = false;
    sample.Set(gas, boost, steer, brake);
}

void Drv_CarInputControls::Inputs::SetNoCheck(const Inputs& source) {
    Overwrite(*this, source.GasInput, source.BoostInput, source.SteerInput, source.BrakeInput);
}

void Drv_CarInputControls::Inputs::AddToCombine(const Inputs& source) {
    if (!InUse) {
        SetNoCheck(source);
        combiningCount = 1;
        return;
    }
    GasInput += source.GasInput;
    BoostInput += source.BoostInput;
    SteerInput += source.SteerInput;
    BrakeInput += source.BrakeInput;
    ++combiningCount;
}

void Drv_CarInputControls::Inputs::UnSet() {
    if (!InUse)
        LogError("Drv_CarInputControls::Inputs::UnSet(): Unsetting input object that was not in use previously.");
    InUse = false;
}

std::string Drv_CarInputControls::Inputs::ToString() const {
    return fmt::format("gas={}, boost={}, steer={}, brake={}", GasInput, BoostInput, SteerInput, BrakeInput);
}

Drv_CarInputControls::Drv_CarInputControls(float gas, float boost, float steer, float brake, double delay) {
    _lastInputs.Set(gas, boost, steer, brake);
    SetInputDelay(delay);
}

void Drv_CarInputControls::SetInputDelay(double seconds) {
    _inputDelay = seconds;
    _inputs.clear();
    _inputsAddPos = _inputsGetPos = 0;
    if (seconds <= 0) return;
    const auto framesAt60 = static_cast<std::size_t>(seconds * 60);
    _inputs.resize(2 * framesAt60 + 1);  // enough for a sample in each frame, at up to 120 frames a second
}

void Drv_CarInputControls::Add(float gas, float boost, float steer, float brake) {
    if (!IsDelayed()) {
        Overwrite(_lastInputs, gas, boost, steer, brake);
        return;
    }
    const bool isFull = _inputs[_inputsAddPos].InUse;
    _inputs[_inputsAddPos].Set(gas, boost, steer, brake);
    _inputsAddPos = Next(_inputsAddPos);
    // In a full ring, the new sample has taken the slot of the oldest one, and `Set` has logged that as an error. Now
    // the sample in the next slot is the oldest.
    if (isFull) _inputsGetPos = _inputsAddPos;
}

const Drv_CarInputControls::Inputs& Drv_CarInputControls::Get() {
    if (!IsDelayed()) return _lastInputs;
    const double dueBefore = Time::Now() - _inputDelay;  // samples from before this moment are due
    Inputs sum;                                          // of the samples that have become due since the last call
    while (_inputs[_inputsGetPos].InUse && _inputs[_inputsGetPos].Timestamp < dueBefore) {
        sum.AddToCombine(_inputs[_inputsGetPos]);
        _inputs[_inputsGetPos].UnSet();
        _inputsGetPos = Next(_inputsGetPos);
    }
    if (sum.combiningCount == 0) return _lastInputs;
    const auto count = static_cast<float>(sum.combiningCount);
    Overwrite(_lastInputs, sum.GasInput / count, sum.BoostInput / count, sum.SteerInput / count,
              sum.BrakeInput / count);
    return _lastInputs;
}

void Drv_CarInputControls::ResetBoostInput() {
    if (!IsDelayed()) {
        _lastInputs.BoostInput = BoostReleased;
        _lastInputs.Timestamp = Time::Now();
        return;
    }
    // The samples that still wait may press the boost, so each of them is changed to release it. A release is a new
    // input, and the car must not obey it before the whole delay is over. So the changed samples begin to wait anew.
    for (Inputs& sample : _inputs) {
        if (!sample.InUse) continue;
        sample.BoostInput = BoostReleased;
        sample.Timestamp = Time::Now();
    }
}

}  // namespace vexa
