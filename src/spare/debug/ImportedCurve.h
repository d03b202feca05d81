#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Marks every vertex of its object's mesh with a numbered ball.
class ImportedCurve : public Component {
public:
    bool recreate = true;

    void OnFrame() override;

    static void Describe(auto& type) { type.Field("recreate", &ImportedCurve::recreate); }

private:
    void RemoveKnots();
    void CreateKnots();

    std::vector<Ref<Object>> _debugKnots;
};

}  // namespace vexa
