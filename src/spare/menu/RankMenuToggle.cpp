/*
 * Reads the open state from the menu object itself, not from a flag, so ToggleMenu stays right
 * after ShowMenu was called.
 */
#include "spare/menu/RankMenuToggle.h"

#include "engine/scene/Call.h"

namespace vexa {

static const RegisterComponent<RankMenuToggle> registered("RankMenuToggle");
static const RegisterCall<&RankMenuToggle::ToggleMenu> toggles("RankMenuToggle.Toggle");

void RankMenuToggle::ToggleMenu() { ShowMenu(!RankMenu->IsActive()); }

void RankMenuToggle::ShowMenu(bool show) { RankMenu->SetActive(show); }

}  // namespace vexa
