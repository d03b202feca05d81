#include "race/rules/RaceCollectibles.h"

#include "engine/scene/Make.h"
#include "track/build/Track.h"

namespace vexa {

static RegisterComponent<RaceCollectibles> collectibles("RaceCollectibles");
static RegisterComponent<RaceItemStack> stack("RaceItemStack");

void RaceCollectibles::Initialize(Track& track) { track.Collectibles = this; }

void RaceCollectibles::OnEnabled() {
    _listener = OnPickItem.Add(this, [this](const Currency& currency) { AddTo(PickedCurrencies, currency); });
}

void RaceItemStack::OnStart() {
    // CollectibleControl counts what the player takes from this stack.
    if (!CollectibleControl) CollectibleControl = World::Instance().FindFirst<RaceCollectibles>(InactiveToo);
    // `size / 2` is rounded down on purpose, so that one item lies in the middle of every row.
    const auto fromMiddle = [this](int size, int index) {
        return DistanceBetweenItems * static_cast<float>(size / 2 - index);
    };
    for (int x = 0; x < StackSizeX; ++x)
        for (int y = 0; y < StackSizeY; ++y)
            Make(inspItemPrefab, &Owner()).SetLocalPosition({fromMiddle(StackSizeX, x), fromMiddle(StackSizeY, y), 0});
}

}  // namespace vexa
