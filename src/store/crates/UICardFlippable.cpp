#include "store/crates/UICardFlippable.h"

#include "core/sound/SoundManager.h"
#include "core/widgets/ProgressBar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"

// A card out of a crate. It lies face down until it is turned. Then its numbers pop up: how many cards of that kind the
// player has won, and a bar that counts all that he has. Precious cards shine as they are turned.
namespace vexa {

static const RegisterComponent<UICardFlippable> registered("UICardFlippable");

void UICardFlippable::Prepare(RarityId rarity) {
    _rarity = rarity;
    Back->Sprite = MasterCatalog::GetRarity(rarity).CardBackside;
    Back->Owner().SetActive(true);
    Card->Owner().SetActive(false);
    Glow->Owner().SetActive(false);
    SetVipLock(false);
}

void UICardFlippable::SetVipLock(bool locked) {
    _isVipLocked = locked;
    VipObject->SetActive(locked);
}

void UICardFlippable::FlipToFrontSide() {
    _isFlipped = true;
    Back->Owner().SetActive(false);
    Card->Owner().SetActive(true);
}

void UICardFlippable::Flip() {
    if (_isFlipped || _isVipLocked) return;
    _isFlipped = true;  // already now, so that a second click doesn't turn the card again
    Start(Turn());
}

Routine UICardFlippable::Turn() {
    SoundManager::PlayUISoundWithDuplicates("UI_main_card_flip");
    Object& back = Back->Owner();
    Object& front = Card->Owner();
    // The numbers have no size, and so can't be seen, until CardDataUpdate lets them grow.
    if (Card->inspAmountText) Card->inspAmountText->Owner().SetLocalScale(Vector3::Zero);
    if (Card->inspProgression) Card->inspProgression->Owner().SetLocalScale(Vector3::Zero);
    // The back gets narrow until it is gone, then the front gets wide.
    co_await Scale(back, Vector3{1.1f, 0.9f, 1}, 0.1f).Done();
    co_await Scale(back, Vector3{0, 1.1f, 1}, 0.07f).SetEase(Ease::OutQuad).Done();
    FlipToFrontSide();
    co_await Scale(front, Vector3{1.1f, 0.9f, 1}, 0.1f).From(Vector3{0, 1.2f, 1}).SetEase(Ease::InOutQuad).Done();
    co_await Scale(front, 1, 0.08f).SetEase(Ease::InQuad).Done();
    Celebrate();
    if (OnTurned) co_await OnTurned();
    CardDataUpdate();
    _isDone = true;
}

// Grows out of nothing and overshoots a little.
static void Pop(Object& object, float delay, float overshoot) {
    object.SetLocalScale(Vector3::Zero);
    Sequence()
        .AppendInterval(delay)
        .Append(Scale(object, 1 + overshoot, 0.12f).SetEase(Ease::InOutQuad))
        .Append(Scale(object, 1, 0.14f).SetEase(Ease::OutQuad));
}

void UICardFlippable::CardDataUpdate() {
    const bool hasNumbers = Card->Status() != CardStatus::Preview;
    if (!hasNumbers) {
        constexpr int Swings = 1;
        constexpr float Elasticity = 0.2f;
        PunchScale(Card->inspItemIcon->Owner(), {0.5f, 0.5f, 0}, 0.25f, Swings, Elasticity);
        return;
    }
    if (Card->inspAmountText) Pop(Card->inspAmountText->Owner(), 0, 0.5f);
    // Coins, gems, paints and skins have no bar.
    const bool hasBar = Card->Status() == CardStatus::New || Card->Status() == CardStatus::Gained;
    if (!hasBar) return;
    if (Card->inspProgression) Pop(Card->inspProgression->Owner(), 0.15f, 0.15f);
    Tween::Wait(0.45f).SetTarget(this).OnComplete([this] { Card->UpdateCardAmount(); });
}

void UICardFlippable::Celebrate() {
    const bool isPrecious = _rarity >= RarityId::Epic || Card->Status() == CardStatus::New;
    if (!isPrecious) return;
    SoundManager::PlayUISound(_rarity == RarityId::Legendary ? "UI_main_car_unlock" : "UI_main_jngl_reward");
    const Color color = MasterCatalog::GetRarity(_rarity).ColorLighter;
    Glow->Tint = color.WithAlpha(0);
    Glow->Owner().SetActive(true);
    Owner().SetSiblingIndex(0);  // the light falls behind the other cards
    Fade(*Glow.Get(), 0.85f, 0.2f);
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    Scale(Glow->Owner(), 1.12f, 0.9f).SetEase(Ease::InOutSine).SetLoops(ForEver, ThereAndBack);
    constexpr int Swings = 3;
    constexpr float Elasticity = 0.6f;
    PunchScale(Owner(), {0.12f, 0.12f, 0}, 0.4f, Swings, Elasticity);
}

}  // namespace vexa
