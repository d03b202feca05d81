#include <algorithm>

#include "benches/Bench.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/CarMeshes.h"

namespace vexa {

// The car that takes longest, in all its levels of detail.
static double MeasureMeshing() {
    double longest = 0;
    for (const CarValues* values : MasterCatalog::AllCars())
        longest = std::max(longest, MedianOf(5, [&] { return SecondsOf([&] { CarMeshes::Make(*values); }); }));
    return longest * 1000;
}

static double CountTriangles() {
    std::size_t most = 0;
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const CarMeshes& meshes = CarMeshes::Of(*values);
        most = std::max(most, meshes.Body[0]->Indices.size() / 3 + 4 * meshes.Wheel[0]->Indices.size() / 3);
    }
    return static_cast<double>(most);
}

static Bench meshing("car-body-ms", "ms", "<5", MeasureMeshing);
static Bench triangles("car-body-triangles", "", "<9500", CountTriangles);

}  // namespace vexa
