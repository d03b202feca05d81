#pragma once

#include "garage/UICard.h"

namespace vexa {

// A card that lies face down until it is turned.
class UICardFlippable : public Component {
public:
    Ref<UICard> Card;
    Ref<Image> Back;
    Ref<Image> Glow;  // behind precious cards, once they are turned
    std::function<void()> OnFlipped;

    // Shows the back of that rarity.
    void Prepare(RarityId rarity);
    bool IsFlipped() const { return _isFlipped; }
    void Flip();
    // At once and without a sound.
    void ShowFront();

    static void Describe(auto& type) {
        type.Field("Card", &UICardFlippable::Card);
        type.Field("Back", &UICardFlippable::Back);
        type.Field("Glow", &UICardFlippable::Glow);
    }

private:
    Routine Turn();
    void Celebrate();

    RarityId _rarity = RarityId::Common;
    bool _isFlipped = false;
};

}  // namespace vexa
