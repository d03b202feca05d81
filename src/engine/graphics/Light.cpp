#include "engine/graphics/Light.h"

#include <vector>

#include "engine/Template.h"

namespace engine {

static RegisterComponent<Light> registered("Light");

static std::vector<Light*>& Lights() {
    static std::vector<Light*> lights;
    return lights;
}

Light* Light::Sun() { return Lights().empty() ? nullptr : Lights().back(); }
void Light::OnEnabled() { Lights().push_back(this); }
void Light::OnDisabled() { std::erase(Lights(), this); }

}  // namespace engine
