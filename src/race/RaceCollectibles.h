#pragma once

#include "core/Engine.h"
#include "engine/Signal.h"
#include "race/TrackItem.h"
#include "track/ITrackInitialize.h"

namespace vexa {

// Counts what the player picks up in this race.
class RaceCollectibles : public Component, public ITrackInitialize {
public:
    Signal<const Currency&> OnPickItem;
    std::vector<Currency> PickedCurrencies;  // one entry for each id

    void PickUpItem(const Currency& currency) { OnPickItem(currency); }
    void AddCurrencyPicked(const Currency& currency);

    // On a track that brings its own.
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
    float DistanceBetweenItems = 2;
    Ref<RaceCollectibles> CollectibleControl;  // the race's when the track names none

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
