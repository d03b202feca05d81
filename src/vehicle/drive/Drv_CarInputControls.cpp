#include "vehicle/drive/Drv_CarInputControls.h"

#include <fmt/format.h>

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

void Drv_CarInputControls::Inputs::SetNoCheck(const Inputs& source) {
    InUse = false;
    Set(source.GasInput, source.BoostInput, source.SteerInput, source.BrakeInput);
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
    // Room for the inputs of the whole delay at up to 120 frames a second.
    if (seconds > 0) _inputs.resize(static_cast<std::size_t>(seconds * 60) * 2 + 1);
}

void Drv_CarInputControls::Add(float gas, float boost, float steer, float brake) {
    if (!IsDelayed()) {
        _lastInputs.InUse = false;
        _lastInputs.Set(gas, boost, steer, brake);
        return;
    }
    const bool full = _inputs[_inputsAddPos].InUse;
    _inputs[_inputsAddPos].Set(gas, boost, steer, brake);
    _inputsAddPos = Next(_inputsAddPos);
    // The oldest sample was lost, so the next oldest is due first.
    if (full) _inputsGetPos = _inputsAddPos;
}

const Drv_CarInputControls::Inputs& Drv_CarInputControls::Get() {
    if (!IsDelayed()) return _lastInputs;
    const double due = Time::Now() - _inputDelay;
    while (_inputs[_inputsGetPos].InUse && due > _inputs[_inputsGetPos].Timestamp) {
        _sumOfDue.AddToCombine(_inputs[_inputsGetPos]);
        _inputs[_inputsGetPos].UnSet();
        _inputsGetPos = Next(_inputsGetPos);
    }
    if (_sumOfDue.InUse) {
        const float count = static_cast<float>(_sumOfDue.combiningCount);
        Inputs mean = _sumOfDue;
        mean.GasInput /= count;
        mean.BoostInput /= count;
        mean.SteerInput /= count;
        mean.BrakeInput /= count;
        _lastInputs.SetNoCheck(mean);
        _sumOfDue.UnSet();
    }
    return _lastInputs;
}

void Drv_CarInputControls::ResetBoostInput() {
    if (!IsDelayed()) {
        _lastInputs.BoostInput = BoostReleased;
        _lastInputs.Timestamp = Time::Now();
        return;
    }
    // The release is an input of now: the samples that carry it wait for the whole delay.
    std::size_t slot = _inputsGetPos;
    for (std::size_t i = 0; i < _inputs.size() && _inputs[slot].InUse; ++i, slot = Next(slot)) {
        _inputs[slot].BoostInput = BoostReleased;
        _inputs[slot].Timestamp = Time::Now();
    }
}

}  // namespace vexa
