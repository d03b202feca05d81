#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Marks a place in the scene with a ball that nothing bumps into.
Object& AddMarkerForDebugging(Vector3 position, std::string name);

// Shows the points of a curve that was imported as a mesh: each vertex gets a numbered ball.
class ImportedCurve : public Component {
public:
    bool recreate = true;  // when true, the next frame makes the balls anew and sets this to false

    void OnFrame() override;

    static void Describe(auto& type) { type.Field("recreate", &ImportedCurve::recreate); }

private:
    void RemoveBalls();
    void CreateBalls();

    std::vector<Ref<Object>> _debugKnots;  // the balls
};

}  // namespace vexa
