#pragma once

#include "garage/UICard.h"

namespace vexa {

// A card that lies face down until it is turned, and then tells what the player gained.
class UICardFlippable : public Component {
public:
    Ref<UICard> Card;
    Ref<Image> Back;
    Ref<Image> Glow;        // behind precious cards, once they are turned
    Ref<Object> VipObject;  // on a card that only VIP players can turn

    // Runs after the card has turned, to show a new car, for example. The card's numbers appear afterwards.
    std::function<Routine()> OnTurned;

    // Lays the card face down, with the back that cards of this rarity have.
    void Prepare(RarityId rarity);
    // A locked card can't be turned.
    void SetVipLock(bool locked);
    bool IsVipLocked() const { return _isVipLocked; }
    bool IsFlipped() const { return _isFlipped; }
    // Turned, and everything about it has been shown.
    bool IsDone() const { return _isDone; }
    void Flip();
    // Turns the card at once and without a sound.
    void FlipToFrontSide();
    // Lets the card's numbers pop up. Flip does this by itself.
    void CardDataUpdate();

    static void Describe(auto& type) {
        type.Field("Card", &UICardFlippable::Card);
        type.Field("Back", &UICardFlippable::Back);
        type.Field("Glow", &UICardFlippable::Glow);
        type.Field("VipObject", &UICardFlippable::VipObject);
    }

private:
    Routine Turn();
    void Celebrate();

    RarityId _rarity = RarityId::Common;
    bool _isFlipped = false, _isDone = false, _isVipLocked = false;
};

}  // namespace vexa
