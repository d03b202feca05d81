#include "engine/graphics/Environment.h"

#include <vector>

#include "engine/Template.h"

namespace engine {

static RegisterComponent<Environment> registered("Environment");

static std::vector<Environment*>& Environments() {
    static std::vector<Environment*> environments;
    return environments;
}

const Atmosphere& Environment::Current() {
    static const Atmosphere evening;
    return Environments().empty() ? evening : Environments().back()->Air;
}

void Environment::OnEnabled() { Environments().push_back(this); }
void Environment::OnDisabled() { std::erase(Environments(), this); }

}  // namespace engine
