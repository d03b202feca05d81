#include "vehicle/drive/Drv_GroundMaterials.h"

#include "engine/base/Files.h"

namespace vexa {

const Drv_GroundMaterials& Drv_GroundMaterials::Instance() {
    static const Drv_GroundMaterials materials = [] {
        const char* file = "config/Drv_GroundMaterials.json";
        Problems problems;
        auto read = FromJson<Drv_GroundMaterials>(Files::ReadJson(Files::Content() / file), &problems);
        for (const std::string& problem : problems) LogError(std::string(file) + ": " + problem);
        for (GroundMaterialFrictions& entry : read.frictions) entry.Material = &Surface::Named(entry.groundMaterial);
        return read;
    }();
    return materials;
}

}  // namespace vexa
