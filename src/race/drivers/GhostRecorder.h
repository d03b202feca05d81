#pragma once

#include "core/UseEngine.h"
#include "protocol/GhostData.h"

namespace vexa {

// Records where a car is, ten times a second, so that its lap can be shown again.
class GhostRecorder : public Component {
public:
    static constexpr float DataCollectionInterval = 0.1f;  // seconds

    // Begins anew; what was recorded before is forgotten.
    void StartRecording(Object& target);
    void StopRecording() { _active = false; }
    // Everything that was recorded since the last start.
    GhostData GetGhostData() const { return GhostData::Pack({_dataPoints}); }
    const std::vector<DataPoint>& Points() const { return _dataPoints; }

    // Writes the position and rotation of `node` into `sample`. If `node` has a physics body, they are those of the
    // last physics step. The picture may show the object at another place, between two steps.
    static void SetTransformationData(const Object& node, DataPoint& sample);

    void OnFixedStep() override;

private:
    void AddSample();

    Ref<Object> _target;
    std::vector<DataPoint> _dataPoints;
    bool _active = false;
    float _currentTime = 0;
};

}  // namespace vexa
