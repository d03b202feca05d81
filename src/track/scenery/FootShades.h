#pragma once

#include <map>
#include <memory>
#include <utility>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

class Ground;
struct SceneryModel;

// Soft dark spots on the ground round legs, posts and trunks. The real shadows of such thin things can't be seen, and
// without a spot they would seem to hover.
class FootShades {
public:
    explicit FootShades(const Ground& ground) : _ground(ground) {}

    // Makes the spots for a model that stands at `place`.
    void Add(const SceneryModel& model, const Matrix4& place);
    // Puts all spots into the scene.
    void Show(Object& parent);

private:
    void AddSpot(Mesh& mesh, Vector3 middle, float radius) const;

    const Ground& _ground;
    std::map<std::pair<int, int>, std::shared_ptr<Mesh>> _tiles;  // the spots of each tile of the land
};

}  // namespace vexa
