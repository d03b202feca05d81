/*
 * Turns over a card that lies face down and lets precious ones shine. Prepare comes first, since
 * the rarity it keeps picks the back and later counts in Celebrate. Flip starts Turn, which calls
 * ShowFront halfway and OnFlipped last; ShowFront by itself skips the animation and the callback.
 */
#include "store/UICardFlippable.h"

#include "core/sound/SoundManager.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static const RegisterComponent<UICardFlippable> registered("UICardFlippable");
static constexpr float HalfTurn = 0.13f;  // seconds

void UICardFlippable::Prepare(RarityId rarity) {
    _rarity = rarity;
    Back->Sprite = MasterCatalog::GetRarity(rarity).CardBackside;
    Back->Owner().SetActive(true);
    Card->Owner().SetActive(false);
    Glow->Owner().SetActive(false);
}

void UICardFlippable::ShowFront() {
    _isFlipped = true;
    Back->Owner().SetActive(false);
    Card->Owner().SetActive(true);
}

void UICardFlippable::Flip() {
    if (_isFlipped) return;
    // Set before the routine runs, so a second tap during the turn can't start another one.
    _isFlipped = true;
    Start(Turn());
}

Routine UICardFlippable::Turn() {
    SoundManager::PlayUISoundWithDuplicates("UI_main_card_flip");
    // At a width of 0 the card is seen edge-on, so the sides can be swapped without the player
    // noticing.
    co_await Scale(Owner(), Vector3{0, 1.08f, 1}, HalfTurn).SetEase(Ease::InQuad).Done();
    ShowFront();
    co_await Scale(Owner(), 1, HalfTurn).SetEase(Ease::OutBack).Done();
    Celebrate();
    Card->UpdateCardAmount();
    if (OnFlipped) OnFlipped();
}

void UICardFlippable::Celebrate() {
    // Status counts as well as rarity: a Common card shines too when it is New.
    const bool isPrecious = _rarity >= RarityId::Epic || Card->Status() == CardStatus::New;
    if (!isPrecious) return;
    SoundManager::PlayUISound(_rarity == RarityId::Legendary ? "UI_main_car_unlock" : "UI_main_jngl_reward");
    const Color color = MasterCatalog::GetRarity(_rarity).ColorLighter;
    Glow->Tint = color.WithAlpha(0);
    Glow->Owner().SetActive(true);
    Owner().SetSiblingIndex(0);  // the light falls behind the other cards
    Fade(*Glow.Get(), 0.85f, 0.2f);
    Scale(Glow->Owner(), 1.12f, 0.9f).SetEase(Ease::InOutSine).SetLoops(-1, true);
    PunchScale(Owner(), {0.12f, 0.12f, 0}, 0.4f, 3, 0.6f);
}

}  // namespace vexa
