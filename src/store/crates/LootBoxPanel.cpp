#include "store/crates/LootBoxPanel.h"

#include "core/sound/SoundManager.h"
#include "core/values/Gval.h"
#include "core/widgets/IconFlight.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "store/crates/UILootBoxItem.h"

namespace vexa {

static const RegisterComponent<LootBoxPanel> registered("LootBoxPanel");

UILootBoxItem* LootBoxPanel::Slot(LootBoxType boxType) {
    for (UILootBoxItem* slot : Owner().GetAllInChildren<UILootBoxItem>())
        if (slot->lootBoxType == boxType) return slot;
    return nullptr;
}

void LootBoxPanel::RefreshAllSlots() {
    for (UILootBoxItem* slot : Owner().GetAllInChildren<UILootBoxItem>()) slot->UpdateUI();
}

// All points that the player has for crates of this type. Some count towards his next crate. The others have filled the
// crates that he hasn't opened yet.
static int Total(const LootBoxData& box, LootBoxType boxType) {
    return boxType == LootBoxType::Silver
               ? box.SilverChestPoints + box.SilverChestsUnlocked * Gval::chestPointsPerSilverChest
               : box.GoldChestPoints + box.GoldChestsUnlocked * Gval::silverChestOpensPerGoldChest;
}

void LootBoxPanel::StartLootBoxPointsGainAnim(LootBoxType boxType) {
    const bool isSilver = boxType == LootBoxType::Silver;
    if (!isSilver && boxType != LootBoxType::Gold) return;
    const LootBoxData& real = PlayerData::Self->Wallet.LootBoxData;
    LootBoxData& shown = PlayerData::Self->Wallet.LootBoxDataDisplayValues;
    const int from = Total(shown, boxType), to = Total(real, boxType);
    if (isSilver) {
        shown.SilverChestPoints = real.SilverChestPoints;
        shown.SilverChestsUnlocked = real.SilverChestsUnlocked;
    } else {
        shown.GoldChestPoints = real.GoldChestPoints;
        shown.GoldChestsUnlocked = real.GoldChestsUnlocked;
    }
    if (from < to) _gain = Start(AnimateGainedLootBoxPoints(boxType, from, to));
}

Routine LootBoxPanel::AnimateGainedLootBoxPoints(LootBoxType boxType, int from, int to) {
    const bool isSilver = boxType == LootBoxType::Silver;
    UILootBoxItem* slot = Slot(boxType);
    const UILootBoxItem* silver = Slot(LootBoxType::Silver);
    if (!slot || !silver) co_return;
    slot->UpdateUI(from);
    co_await Seconds(Gval::lootBoxPointsAnimationDelay);
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    const Rect* target = slot->inspBox->Owner().Get<Rect>();
    // However many points arrive, the same number of icons flies.
    if (isSilver && PointsFrom && PointsFrom->IsActive())
        FlyIcons(sprites.ChestPointsIcon, FewestIcons, *PointsFrom->Get<Rect>(), *target);
    // The gold crate gets a point for each silver crate that the player opens: a silver one flies over to it.
    if (!isSilver) FlyIcons(sprites.SilverChestIcon, 1, *silver->inspBox->Owner().Get<Rect>(), *target);
    co_await Seconds(0.2f);
    SoundManager::PlayUISound("UI_main_coins");
    constexpr float duration = 0.7f, elasticity = 0.4f;
    constexpr int swings = 6;
    PunchScale(slot->Owner(), {0.08f, 0.08f, 0}, duration, swings, elasticity);
    for (float t = 0; t < 1; t += Time::Delta() / duration) {
        slot->UpdateUI(static_cast<int>(Lerp(static_cast<float>(from), static_cast<float>(to), t)));
        co_await NextFrame();
    }
    slot->UpdateUI(UILootBoxItem::NothingArrives);  // back to the usual counters
}

}  // namespace vexa
