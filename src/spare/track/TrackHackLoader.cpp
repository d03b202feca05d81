#include "spare/track/TrackHackLoader.h"

#include "engine/physics/Physics.h"

namespace vexa {

static RegisterComponent<TrackHackLoader> registered("TrackHackLoader");

// Puts a box of scenery and a sky round a track, unless something else has done so.
void TrackHackLoader::OnStart() {
    if (!EnvironmentBoxPrefab.empty() && !EnvironmentBoxGO) {
        EnvironmentBoxGO = Instantiate(EnvironmentBoxPrefab, &Owner());
        if (EnvironmentBoxGO) {
            EnvironmentBoxGO->SetLocalRotation(Quaternion::Euler(BoxRotation));
            EnvironmentBoxGO->SetLayer(Physics::Layer(LayerName), WithChildren);
        }
    }
    if (!SkyboxPrefab.empty() && !SkyboxGO) SkyboxGO = Instantiate(SkyboxPrefab, &Owner());
}

}  // namespace vexa
