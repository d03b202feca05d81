#include "race/drivers/GhostRecorder.h"

#include "engine/physics/Physics.h"

namespace vexa {

static RegisterComponent<GhostRecorder> registered("GhostRecorder");

void GhostRecorder::SetTransformationData(const Object& node, DataPoint& sample) {
    const Body* body = node.Get<Body>();
    // A body's object is drawn between two steps; only the body itself has the place of this step.
    const Vector3 position = body ? body->StepPosition() : node.Position();
    const Quaternion rotation = body ? body->StepRotation() : node.Rotation();
    sample.X = position.X;
    sample.Y = position.Y;
    sample.Z = position.Z;
    sample.Rx = rotation.X;
    sample.Ry = rotation.Y;
    sample.Rz = rotation.Z;
    sample.Rw = rotation.W;
}

void GhostRecorder::StartRecording(Object& target) {
    _target = &target;
    _dataPoints.clear();
    _currentTime = 0;
    _active = true;
    AddSample();
}

void GhostRecorder::AddSample() {
    DataPoint& sample = _dataPoints.emplace_back();
    sample.TimeStamp = _currentTime;
    SetTransformationData(*_target, sample);
}

void GhostRecorder::OnFixedStep() {
    if (!_active || !_target) return;
    _currentTime += Time::Delta();
    // A sample is due up to half a step early. Otherwise a rounding error in the time could delay it by a whole step.
    if (_currentTime + Time::Delta() / 2 >= _dataPoints.back().TimeStamp + DataCollectionInterval) AddSample();
}

}  // namespace vexa
