/*
 * Makes a loader's sky from its template unless it already has one, and lets the object that
 * carries a SkyboxContainer report itself to the scene's SkyboxController.
 */
#include "spare/track/SkyboxLoader.h"

#include "spare/track/SkyboxController.h"

namespace vexa {

static RegisterComponent<SkyboxContainer> registeredContainer("SkyboxContainer");
static RegisterComponent<SkyboxLoader> registeredLoader("SkyboxLoader");

void SkyboxContainer::OnCreated() {
    if (SkyboxController* controller = SkyboxController::Instance()) controller->targetSkybox = &Owner();
}

void SkyboxLoader::OnCreated() {
    if (!SkyboxGO && !SkyboxPrefab.empty()) SkyboxGO = Instantiate(SkyboxPrefab, &Owner());
}

}  // namespace vexa
