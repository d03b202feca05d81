#include "engine/graphics/SpriteRenderer.h"

#include "engine/Template.h"

namespace engine {

static RegisterComponent<SpriteRenderer> registered("SpriteRenderer");

std::vector<SpriteRenderer*>& SpriteRenderer::Active() {
    static std::vector<SpriteRenderer*> sprites;
    return sprites;
}

void SpriteRenderer::OnEnabled() { Active().push_back(this); }
void SpriteRenderer::OnDisabled() { std::erase(Active(), this); }

}  // namespace engine
