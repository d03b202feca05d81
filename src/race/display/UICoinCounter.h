#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// How many coins the player has picked up in this race; out of sight until the first one.
class UICoinCounter : public Component {
public:
    Ref<Text> Amount;

    void OnStart() override;

    static void Describe(auto& type) { type.Field("Amount", &UICoinCounter::Amount); }
};

}  // namespace vexa
