/*
 * Keeps the counter transparent until an item is picked up, then shows the new total with a fade
 * and a punch.
 */
#include "race/display/UICoinCounter.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/motion/Tween.h"
#include "race/rules/RaceCollectibles.h"

namespace vexa {

static RegisterComponent<UICoinCounter> registered("UICoinCounter");

void UICoinCounter::OnStart() {
    auto& group = *Owner().Get<CanvasGroup>();
    group.Alpha = 0;
    auto* collectibles = World::Instance().FindFirst<RaceCollectibles>(InactiveToo);
    // With no collectibles in the world, the counter stays transparent.
    if (!collectibles) return;
    collectibles->OnPickItem.Add(this, [this, collectibles, &group](const Currency&) {
        int total = 0;
        // Adds up the whole list anew at each pickup, whatever the currency of an entry.
        for (const Currency& picked : collectibles->PickedCurrencies) total += picked.Amount;
        Amount->Value = std::to_string(total);
        Fade(group, 1, 0.2f);
        PunchScale(Owner(), {0.25f, 0.25f, 0}, 0.25f, 1, 0);  // swells once, without getting smaller than before
    });
}

}  // namespace vexa
