#include "vehicle/body/DriverLoader.h"

namespace vexa {

static RegisterComponent<DriverLoader> registered("DriverLoader");

void DriverLoader::MyStart() {
    if (DriverMesh || DriverPrefab.empty()) return;
    Object* driver = Instantiate(DriverPrefab, DriverSpot ? DriverSpot.Get() : &Owner());
    DriverMesh = driver ? driver->GetInChildren<MeshRenderer>() : nullptr;
    if (!DriverMesh) return;
    DriverMaterial = DriverMesh->GetMaterial()->Clone();
    DriverMesh->SetMaterial(DriverMaterial);
}

}  // namespace vexa
