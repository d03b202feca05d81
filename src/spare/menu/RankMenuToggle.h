#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Opens and closes the list of ranks.
class RankMenuToggle : public Component {
public:
    Ref<Object> RankMenu;

    void ToggleMenu();
    void ShowMenu(bool show);

    static void Describe(auto& type) { type.Field("RankMenu", &RankMenuToggle::RankMenu); }
};

}  // namespace vexa
