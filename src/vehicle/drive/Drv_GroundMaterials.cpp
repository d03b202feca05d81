/*
 * Loads the grounds once, at the first call; wheels keep pointers to its entries.
 */
#include "vehicle/drive/Drv_GroundMaterials.h"

#include "core/values/ReadConfig.h"

namespace vexa {

const Drv_GroundMaterials& Drv_GroundMaterials::Instance() {
    static const Drv_GroundMaterials materials = [] {
        auto read = ReadConfig<Drv_GroundMaterials>("Drv_GroundMaterials");
        // Wheels find their entry by comparing this pointer, not the name.
        for (GroundMaterialFrictions& entry : read.frictions) entry.Material = &Surface::Named(entry.groundMaterial);
        return read;
    }();
    return materials;
}

}  // namespace vexa
