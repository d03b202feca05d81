#pragma once

#include "core/UseEngine.h"
#include "engine/scene/Signal.h"
#include "race/rules/TrackItem.h"
#include "track/build/ITrackInitialize.h"

namespace vexa {

// Counts what the player picks up in this race.
class RaceCollectibles : public Component, public ITrackInitialize {
public:
    Signal<const Currency&> OnPickItem;
    std::vector<Currency> PickedCurrencies;  // one entry for each id

    void PickUpItem(const Currency& currency) { OnPickItem(currency); }

    // Called only for a RaceCollectibles that is a part of a track. Track::Collectibles then points to it.
    void Initialize(Track& track) override;
    void OnEnabled() override;
    void OnDisabled() override { OnPickItem.Remove(_listener); }

private:
    int _listener = 0;
};

// A wall of coins across the road.
class RaceItemStack : public Component {
public:
    std::string inspItemPrefab;  // a template
    int StackSizeX = 0, StackSizeY = 0;
    float DistanceBetweenItems = 2;  // metres
    // Counts the coins that the player takes from the wall. When the template names no RaceCollectibles here, the wall
    // takes the one of the race.
    Ref<RaceCollectibles> CollectibleControl;

    void OnStart() override;

    static void Describe(auto& type) {
        using R = RaceItemStack;
        type.Field("inspItemPrefab", &R::inspItemPrefab);
        type.Field("StackSizeX", &R::StackSizeX);
        type.Field("StackSizeY", &R::StackSizeY);
        type.Field("DistanceBetweenItems", &R::DistanceBetweenItems);
        type.Field("CollectibleControl", &R::CollectibleControl);
    }
};

}  // namespace vexa
