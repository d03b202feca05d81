#pragma once

#include "engine/graphics/effects/Particles.h"
#include "race/rules/RaceCollectibles.h"

namespace vexa {

// One thing of a stack.
class TrackCollectableItem : public Component {
public:
    Ref<Particles> PickEffect;

    // The nearest stack above.
    RaceItemStack* ItemStack();
    void PlayEffect(const Currency&);

    void OnStart() override { ItemStack(); }

    static void Describe(auto& type) { type.Field("PickEffect", &TrackCollectableItem::PickEffect); }

protected:
    Vector3 _pickersVelocity;

private:
    Ref<RaceItemStack> _itemStack;
};

// The player's car picks it up by driving through; it flies away.
class TrackCoinItem : public TrackCollectableItem {
public:
    TrackItem Item;
    Ref<Object> Shown;
    bool Triggerred = false;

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
