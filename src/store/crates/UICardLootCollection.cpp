#include "store/crates/UICardLootCollection.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "store/crates/UICardFlippable.h"

namespace vexa {

static const RegisterComponent<UICardLootCollection> registered("UICardLootCollection");
static constexpr float CardInterval = 0.07f;   // seconds from the start of one card to that of the next
static constexpr float RiseSeconds = 0.18f;    // from a card's start to the peak of its flight
static constexpr float FlightSeconds = 0.65f;  // from its start until it lies still in its place

void UICardLootCollection::AddItem(UICardFlippable& card) {
    _cards.push_back(&card);
    card.Owner().SetActive(false);
}

void UICardLootCollection::ClearAndDestroyCollectionItems() {
    for (const auto& card : _cards)
        if (card) card->Owner().Destroy();
    _cards.clear();
}

namespace {

struct CardGrid {
    int Columns = 0;
    float Scale = 0;  // of the cards in it
};

}  // namespace

// Returns the grid in which the cards are largest. More than four cards take at least two rows. `cell` is the size of
// an unscaled card, together with the space to the next card.
static CardGrid LargestGrid(int cards, Vector2 area, Vector2 cell) {
    CardGrid largest{cards, 0};
    for (int rows = cards > 4 ? 2 : 1; rows <= cards; ++rows) {
        const int columns = (cards + rows - 1) / rows;
        const float scale =
            std::min(area.X / (static_cast<float>(columns) * cell.X), area.Y / (static_cast<float>(rows) * cell.Y));
        if (scale > largest.Scale) largest = {columns, scale};
    }
    return largest;
}

std::vector<Vector2> UICardLootCollection::InitializeSlots() {
    const int count = static_cast<int>(_cards.size());
    if (count == 0) return {};
    const Vector2 cell = _cards.front()->Owner().Get<Rect>()->Size + Spacing;
    const auto [columns, scale] = LargestGrid(count, Owner().Get<Rect>()->ActualSize(), cell);
    // While a card rises, it is a child of the crate. Later it is a child of this object. The crate and this object get
    // the same scale, so that the card keeps its size when it changes its parent.
    for (Object* parent : {&Owner(), Crate.Get()}) parent->SetLocalScale(Vector3::One * std::min(scale, LargestCard));

    const int rows = (count + columns - 1) / columns;
    std::vector<Vector2> slots;
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, column = i % columns;
        const int inRow = std::min(columns, count - row * columns);  // fewer in the last row
        slots.push_back({(static_cast<float>(column) - static_cast<float>(inRow - 1) / 2) * cell.X,
                         (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)) * cell.Y});
    }
    return slots;
}

// Draws the degrees by which a card leans in flight. A card leans to the side to which it flies. One that flies
// straight up leans a little to either side.
static float DrawTilt(float aside) {
    engine::Random& random = engine::Random::Shared();
    if (aside > 1) return random.Range(-25.0f, -1.0f);
    if (aside < -1) return random.Range(1.0f, 25.0f);
    return random.Range(-3.0f, 3.0f);
}

// Throws a card out of the crate and into its place, after `delay` seconds. The card starts small and thin, and leans
// to one side in flight. It grows a little too large, and then settles into its size.
void UICardLootCollection::Fly(Object& card, Vector2 slot, float delay) {
    const auto at = [](Vector2 place) { return Vector3{place.X, place.Y, 0}; };
    const Vector2 peak = AnimationPeakPoint + Vector2{slot.X / 4, slot.Y < 0 ? -10.0f : 0.0f};
    const float tilt = DrawTilt(slot.X);
    card.SetParent(Crate.Get());  // until the peak, the crate's front is drawn over the card
    card.Get<Rect>()->Position = AnimationStartPoint;
    card.SetLocalScale({});
    Tween::Wait(delay).SetTarget(&card).OnComplete([=, &card, this] {
        card.SetActive(true);
        Path(card, {at(peak)}, RiseSeconds).OnComplete([=, &card, this] {
            card.SetParent(&Owner());  // from now on, the card is drawn over the crate
            Path(card, {at(slot)}, 0.25f).SetEase(Ease::OutQuart);
        });
        Sequence()
            .Append(Scale(card, Vector3{0.35f, 0.3f, 1}, 0.03f))
            .Append(Scale(card, Vector3{0.35f, 0.65f, 1}, RiseSeconds - 0.03f))
            .Append(Scale(card, 1.1f, 0.18f))
            .Append(Scale(card, 1, 0.15f).SetEase(Ease::OutSine))
            .SetTarget(&card);
        constexpr float LeanSeconds = 0.36f;
        constexpr int Swings = 1;
        constexpr float Elasticity = 0;  // the card doesn't swing to the other side
        PunchRotation(card, {0, 0, tilt}, LeanSeconds, Swings, Elasticity).SetTarget(&card);
    });
}

float UICardLootCollection::SecondsToRise() const {
    return static_cast<float>(_cards.size()) * CardInterval + RiseSeconds;
}

Routine UICardLootCollection::Display() {
    const std::vector<Vector2> slots = InitializeSlots();
    for (std::size_t i = 0; i < slots.size(); ++i)
        Fly(_cards[i]->Owner(), slots[i], static_cast<float>(i) * CardInterval);
    co_await Seconds(static_cast<float>(slots.size()) * CardInterval + FlightSeconds);
}

void UICardLootCollection::PutIntoPlace() {
    const std::vector<Vector2> slots = InitializeSlots();
    for (std::size_t i = 0; i < slots.size(); ++i) {
        Object& card = _cards[i]->Owner();
        Tween::KillAll(&card);
        card.SetParent(&Owner());
        card.SetActive(true);
        card.SetLocalScale(Vector3::One);
        card.SetLocalRotation({});
        card.Get<Rect>()->Position = slots[i];
    }
}

Routine UICardLootCollection::FlipAllCards() {
    for (std::size_t i = 0; i < _cards.size(); ++i) {
        const Ref<UICardFlippable> card = _cards[i];
        card->Flip();
        co_await Until([card] { return !card || card->IsDone() || card->IsVipLocked(); });
    }
}

bool UICardLootCollection::AreAllDone() const {
    return std::ranges::all_of(_cards, [](const auto& card) { return card->IsDone() || card->IsVipLocked(); });
}

}  // namespace vexa
