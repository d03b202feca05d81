/*
 * Opens a crate through the OnLootBoxOpen callback once its state is Ready, and plays a halo flash
 * on request.
 */
#include "spare/store/TimedLootBoxItem.h"

#include "engine/base/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<TimedLootBoxItem> registered("TimedLootBoxItem");

void TimedLootBoxItem::OnLootBoxClicked(LootChestData* boxData) {
    if (!boxData || !OnLootBoxOpen) return LogError("Loot box clicked, onLootBoxOpen action or lootbox data is null!");
    if (boxData->State() != LootChestStates::Ready) return;
    StatsManager::Instance().Count(StatIds::CHEST_TIME_OPEN_FINISHED);
    OnLootBoxOpen(*boxData);
}

void TimedLootBoxItem::FlashHaloEffect() {
    Object& halo = inspSpriteHalo->Owner();
    // A flash that is still running would otherwise switch the halo off in the middle of the new
    // one.
    Tween::KillAll(&halo);
    halo.SetActive(true);
    // Fading in and growing start together. The fade-out runs from 2 to 2.2 seconds, and only then
    // is the halo switched off.
    Sequence()
        .Append(Fade(*inspSpriteHalo, 1, 0.2f).From(0))
        .Join(Scale(halo, 1, 0.25f).From(Vector3{}).SetEase(Ease::OutElastic))
        .Insert(2, Fade(*inspSpriteHalo, 0, 0.2f))
        .Append([&halo] { halo.SetActive(false); })
        .SetTarget(&halo);
}

}  // namespace vexa
