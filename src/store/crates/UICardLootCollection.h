#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

class UICardFlippable;

// The cards of one reveal. They wait at the start point, fly over the peak into their places, and are turned there.
// They are as large as this object's rectangle allows.
class UICardLootCollection : public Component {
public:
    Vector2 AnimationStartPoint;  // both points are relative to the collection's middle
    Vector2 AnimationPeakPoint;
    // The inside of the crate. A card that rises out of the crate is a child of `Crate`, and so is drawn behind the
    // crate's front. At its peak, the card becomes a child of the collection. So that it doesn't jump then, `Crate` and
    // the collection have the same rectangle.
    Ref<Object> Crate;
    // The room between the cards, and the least room at both sides of them. They grow and shrink with the cards.
    float DefaultSpacing = 70, DefaultPadding = 100;
    // The same for five or six cards, which lie in three columns.
    float ThreeColumnSpacingX = 200, ThreeColumnSpacingY = 50, ThreeColumnPadding = 250;
    float LargestCard = 1.35f;  // times a card's own size

    void AddItem(UICardFlippable& card);
    const std::vector<Ref<UICardFlippable>>& Cards() const { return _cards; }
    void ClearAndDestroyCollectionItems();

    static constexpr float SecondsToRise = 0.18f;  // until the cards have left the crate
    // Ends when the last card lies in its place.
    Routine Display();
    // False until the first card lies in its place.
    bool MayFlip() const { return _mayFlip; }
    // Puts all cards into their places at once, without the flight.
    void PutIntoPlace();
    // Turns one card after another, as soon as they may be turned; ends when the last has shown all it has to tell.
    Routine FlipAllCards();
    // True when each card has been turned and has shown all it has to tell. Locked cards don't count.
    bool AreAllDone() const;

    static void Describe(auto& type) {
        type.Field("AnimationStartPoint", &UICardLootCollection::AnimationStartPoint);
        type.Field("AnimationPeakPoint", &UICardLootCollection::AnimationPeakPoint);
        type.Field("Crate", &UICardLootCollection::Crate);
        type.Field("DefaultSpacing", &UICardLootCollection::DefaultSpacing);
        type.Field("DefaultPadding", &UICardLootCollection::DefaultPadding);
        type.Field("ThreeColumnSpacingX", &UICardLootCollection::ThreeColumnSpacingX);
        type.Field("ThreeColumnSpacingY", &UICardLootCollection::ThreeColumnSpacingY);
        type.Field("ThreeColumnPadding", &UICardLootCollection::ThreeColumnPadding);
        type.Field("LargestCard", &UICardLootCollection::LargestCard);
    }

private:
    // Makes the cards as large as the room allows, and returns the place of each card. The cards lie in rows. The last
    // row may have fewer cards than the others, and is centred.
    std::vector<Vector2> InitializeSlots();
    void Fly(Object& card, Vector2 slot);

    std::vector<Ref<UICardFlippable>> _cards;
    bool _mayFlip = false;
};

}  // namespace vexa
