#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Engine.h"
#include "engine/MeshRenderer.h"

namespace vexa {

class Track;
class TrackBuilder;

// Gathers the things that stand beside a road and draws those of one square together.
class SceneryBatch : public Component {
public:
    // The one of that track, made on first use.
    static SceneryBatch& Of(Track& track);

    void Add(const std::string& model, const Matrix4& place, const TrackBuilder& theme);
    // Makes meshes and colliders of all that was added since the last call.
    void Finish();

private:
    MeshRenderer& Show(std::shared_ptr<const Mesh> mesh);

    struct Square {
        // What looks plainer from afar, in both forms, and what always looks the same.
        std::shared_ptr<Mesh> Near = std::make_shared<Mesh>(), Far = std::make_shared<Mesh>();
        std::shared_ptr<Mesh> Same = std::make_shared<Mesh>();
    };
    std::map<std::pair<int, int>, Square> _squares;
    Mesh _solid;
};

}  // namespace vexa
