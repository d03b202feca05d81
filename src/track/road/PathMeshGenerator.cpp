/*
 * Lays a flat road mesh along the object's first spline and gives it to the object's MeshRenderer,
 * adding one if needed.
 */
#include "track/road/PathMeshGenerator.h"

#include <algorithm>

#include "engine/graphics/MeshRenderer.h"

namespace vexa {

static RegisterComponent<PathMeshGenerator> registered("PathMeshGenerator");

std::shared_ptr<Mesh> PathMeshGenerator::MakeStrip(const Spline& path, float width, float pieceLength) {
    auto strip = std::make_shared<Mesh>();
    strip->Begin("road");
    // Rounds down: 100 metres at 8 give 12 pieces of about 8.33. With fewer than three, a ring
    // would enclose no area.
    const int pieces = std::max(3, static_cast<int>(path.Length() / pieceLength));
    for (int i = 0; i <= pieces; ++i) {
        // A ring's last cut uses fraction 0 again, so that it meets the first exactly.
        const SplineFrame frame = path.FrameAt(i == pieces && path.Closed ? 0 : static_cast<float>(i) / pieces);
        for (const float side : {-width / 2, width / 2}) strip->Add({frame.Position + frame.Right * side, frame.Up});
        if (i == 0) continue;
        // Each cut adds a left, then a right vertex: for i = 1, corner is 2 and the triangles join
        // vertices 0 to 3.
        const auto corner = static_cast<std::uint32_t>(2 * i);
        strip->Triangle(corner - 2, corner, corner + 1);
        strip->Triangle(corner - 2, corner + 1, corner - 1);
    }
    return strip;
}

void PathMeshGenerator::OnCreated() {
    const auto* shape = Owner().Get<SplineShape>();
    if (!shape || shape->Splines.empty()) return LogWarning(Name() + ": no spline to make a road along");
    Spline path = shape->Splines.front();
    path.ComputeLength();  // the shape does so only in its own OnCreated, which may come later
    Owner().GetOrAdd<MeshRenderer>().SetMesh(MakeStrip(path, Width, PieceLength));
}

}  // namespace vexa
