#include "store/crates/UICardLootCollection.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "store/crates/UICardFlippable.h"

namespace vexa {

static const RegisterComponent<UICardLootCollection> registered("UICardLootCollection");

void UICardLootCollection::AddItem(UICardFlippable& card) {
    _cards.push_back(&card);
    card.Owner().SetActive(false);
}

void UICardLootCollection::ClearAndDestroyCollectionItems() {
    for (const auto& card : _cards)
        if (card) card->Owner().Destroy();
    _cards.clear();
    _mayFlip = false;
}

namespace {

struct CardGrid {
    int Columns = 0;
    float Scale = 0;  // of the cards in it
};

}  // namespace

// Returns the grid in which the cards are largest. More than four cards take at least two rows. `spacing` lies between
// the cards, and `padding` at both sides of them.
static CardGrid LargestGrid(int cards, Vector2 area, Vector2 cardSize, Vector2 spacing, float padding) {
    CardGrid largest{cards, 0};
    for (int rows = cards > 4 ? 2 : 1; rows <= cards; ++rows) {
        const int columns = (cards + rows - 1) / rows;
        const float width = static_cast<float>(columns) * (cardSize.X + spacing.X) - spacing.X + 2 * padding;
        const float height = static_cast<float>(rows) * (cardSize.Y + spacing.Y) - spacing.Y;
        const float scale = std::min(area.X / width, area.Y / height);
        if (scale > largest.Scale) largest = {columns, scale};
    }
    return largest;
}

std::vector<Vector2> UICardLootCollection::InitializeSlots() {
    const int count = static_cast<int>(_cards.size());
    if (count == 0) return {};
    const bool hasThreeColumns = count == 5 || count == 6;
    const Vector2 spacing =
        hasThreeColumns ? Vector2{ThreeColumnSpacingX, ThreeColumnSpacingY} : Vector2{DefaultSpacing, DefaultSpacing};
    const float padding = hasThreeColumns ? ThreeColumnPadding : DefaultPadding;
    const Vector2 cardSize = _cards.front()->Owner().Get<Rect>()->Size;
    const auto [columns, scale] = LargestGrid(count, Owner().Get<Rect>()->ActualSize(), cardSize, spacing, padding);
    // While a card rises, it is a child of the crate. Later it is a child of this object. The crate and this object get
    // the same scale, so that the card keeps its size when it changes its parent.
    for (Object* parent : {&Owner(), Crate.Get()}) parent->SetLocalScale(Vector3::One * std::min(scale, LargestCard));

    const int rows = (count + columns - 1) / columns;
    const Vector2 cell = cardSize + spacing;
    std::vector<Vector2> slots;
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, column = i % columns;
        const int inRow = std::min(columns, count - row * columns);  // fewer in the last row
        slots.push_back({(static_cast<float>(column) - static_cast<float>(inRow - 1) / 2) * cell.X,
                         (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)) * cell.Y});
    }
    return slots;
}

// Throws a card out of the crate and into its place. The card gets thin, and leans to the side to which it flies. It
// grows a little too large, and then settles into its size.
void UICardLootCollection::Fly(Object& card, Vector2 slot) {
    engine::Random& random = engine::Random::Shared();
    const auto at = [](Vector2 place) { return Vector3{place.X, place.Y, 0}; };
    const bool isCentral = std::abs(slot.X) < 1;
    const int aside = isCentral ? random.Range(-2, 2) : static_cast<int>(slot.X / 2);
    const Vector2 peak = AnimationPeakPoint + Vector2{static_cast<float>(aside), slot.Y < 0 ? -10.0f : 0.0f};
    const int tilt = isCentral ? random.Range(-3, 3) : slot.X > 0 ? random.Range(-25, 0) : random.Range(0, 25);
    constexpr float shortestFall = 0.144f;         // seconds from the peak into the place
    const float late = random.Range(0.0f, 0.15f);  // the cards don't all land at once
    const float landing = SecondsToRise + shortestFall + late;

    card.SetParent(Crate.Get());  // until the peak, the crate's front is drawn over the card
    card.Get<Rect>()->Position = AnimationStartPoint;
    card.SetLocalScale(Vector3::One * 0.5f);
    card.SetActive(true);
    constexpr int Swings = 1;
    constexpr float Elasticity = 0;  // the card doesn't swing to the other side
    Sequence()
        .Insert(0, Path(card, {at(peak)}, SecondsToRise))
        .Insert(0, Scale(card, Vector3{0.35f, 0.65f, 1}, 0.03f).SetEase(Ease::InOutBack))
        .Insert(0, PunchRotation(card, {0, 0, static_cast<float>(tilt)}, 0.36f, Swings, Elasticity))
        .Insert(SecondsToRise, [&card, this] { card.SetParent(&Owner()); })  // from now on drawn over the crate
        .Insert(SecondsToRise, Path(card, {at(slot)}, shortestFall + late).SetEase(Ease::OutQuart))
        .Insert(SecondsToRise, Scale(card, 1.1f, 0.18f))
        .Insert(landing, Scale(card, 1, 0.15f).SetEase(Ease::OutSine))
        .Append([this] { _mayFlip = true; })
        .SetTarget(&card);
}

Routine UICardLootCollection::Display() {
    const std::vector<Vector2> slots = InitializeSlots();
    for (std::size_t i = 0; i < slots.size(); ++i) Fly(_cards[i]->Owner(), slots[i]);
    constexpr float longestFlight = 0.65f;
    co_await Seconds(longestFlight);
}

void UICardLootCollection::PutIntoPlace() {
    _mayFlip = true;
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
    co_await Until([this] { return _mayFlip; });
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
