#pragma once

#include "engine/graphics/effects/Particles.h"
#include "race/rules/RaceCollectibles.h"

namespace vexa {

// Something on the road that a car can pick up. It belongs to a RaceItemStack.
class TrackCollectableItem : public Component {
public:
    Ref<Particles> PickEffect;

    // The nearest stack above this object in the tree.
    RaceItemStack* ItemStack() const { return Owner().GetInParents<RaceItemStack>(); }
    void PlayEffect();

    static void Describe(auto& type) { type.Field("PickEffect", &TrackCollectableItem::PickEffect); }

protected:
    Vector3 _pickersVelocity;  // of the car that has picked this item up: PickEffect moves on with the car
};

// A coin. The player's car picks it up by driving through, and it flies away.
class TrackCoinItem : public TrackCollectableItem {
public:
    TrackItem Item;           // its Worth is what the player gets
    Ref<Object> Shown;        // what one sees of the coin
    bool Triggerred = false;  // it has been picked up

    // Gives the player `currency`, which is what the coin is worth, and lets the coin fly away.
    void PickUpItem(const Currency& currency);

    void OnFrame() override;
    void OnTriggerEntered(Collider& other) override;

    static void Describe(auto& type) {
        TrackCollectableItem::Describe(type);
        type.Field("Item", &TrackCoinItem::Item);
        type.Field("Shown", &TrackCoinItem::Shown);
    }

private:
    Routine FlyAway(float seconds);
};

}  // namespace vexa
