#include "store/crates/UICardLootCollection.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "store/crates/UICardFlippable.h"

namespace vexa {

static const RegisterComponent<UICardLootCollection> registered("UICardLootCollection");
static constexpr float CardBeforeCard = 0.07f;  // seconds between two starts
static constexpr float RiseSeconds = 0.18f;
static constexpr float FlightSeconds = 0.65f;  // from a card's start until it lies still

void UICardLootCollection::AddItem(UICardFlippable& card) {
    _cards.push_back(&card);
    card.Owner().SetActive(false);
}

void UICardLootCollection::ClearAndDestroyCollectionItems() {
    for (const auto& card : _cards)
        if (card) card->Owner().Destroy();
    _cards.clear();
}

std::vector<Vector2> UICardLootCollection::InitializeSlots() {
    const int count = static_cast<int>(_cards.size());
    if (count == 0) return {};
    const Vector2 area = Owner().Get<Rect>()->ActualSize();
    const Vector2 step = _cards.front()->Owner().Get<Rect>()->Size + Spacing;
    int perRow = count;
    float size = 0;
    // As many rows as make the cards largest; more than four cards take at least two rows.
    for (int rows = count > 4 ? 2 : 1; rows <= count; ++rows) {
        const int columns = (count + rows - 1) / rows;
        const float fitting =
            std::min(area.X / (static_cast<float>(columns) * step.X), area.Y / (static_cast<float>(rows) * step.Y));
        if (fitting <= size) break;
        size = fitting;
        perRow = columns;
    }
    for (Object* layer : {&Owner(), Crate.Get()}) layer->SetLocalScale(Vector3::One * std::min(size, LargestCard));

    const int rows = (count + perRow - 1) / perRow;
    std::vector<Vector2> slots;
    for (int i = 0; i < count; ++i) {
        const int row = i / perRow;
        const int inRow = std::min(perRow, count - row * perRow);
        slots.push_back({(static_cast<float>(i % perRow) - static_cast<float>(inRow - 1) / 2) * step.X,
                         (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)) * step.Y});
    }
    return slots;
}

// Throws a card up and sideways, small and thin at first; it tips over at the top and lands a little too large.
void UICardLootCollection::Fly(Object& card, Vector2 slot, float delay) {
    const auto at = [](Vector2 place) { return Vector3{place.X, place.Y, 0}; };
    const Vector2 peak = AnimationPeakPoint + Vector2{slot.X / 4, slot.Y < 0 ? -10.0f : 0.0f};
    engine::Random& random = engine::Random::Shared();
    const float tilt = slot.X > 1    ? random.Range(-25.0f, -1.0f)
                       : slot.X < -1 ? random.Range(1.0f, 25.0f)
                                     : random.Range(-3.0f, 3.0f);
    card.SetParent(Crate.Get());  // the card rises behind the crate's front, and comes down in front of it
    card.Get<Rect>()->Position = AnimationStartPoint;
    card.SetLocalScale({});
    Tween::Wait(delay).SetTarget(&card).OnComplete([=, &card, this] {
        card.SetActive(true);
        Path(card, {at(peak)}, RiseSeconds).OnComplete([=, &card, this] {
            card.SetParent(&Owner());
            Path(card, {at(slot)}, 0.25f).SetEase(Ease::OutQuart);
        });
        Sequence()
            .Append(Scale(card, Vector3{0.35f, 0.3f, 1}, 0.03f))
            .Append(Scale(card, Vector3{0.35f, 0.65f, 1}, RiseSeconds - 0.03f))
            .Append(Scale(card, 1.1f, 0.18f))
            .Append(Scale(card, 1, 0.15f).SetEase(Ease::OutSine))
            .SetTarget(&card);
        PunchRotation(card, {0, 0, tilt}, 0.36f, 1, 0).SetTarget(&card);
    });
}

float UICardLootCollection::SecondsToRise() const {
    return static_cast<float>(_cards.size()) * CardBeforeCard + RiseSeconds;
}

Routine UICardLootCollection::Display() {
    const std::vector<Vector2> slots = InitializeSlots();
    for (std::size_t i = 0; i < slots.size(); ++i)
        Fly(_cards[i]->Owner(), slots[i], static_cast<float>(i) * CardBeforeCard);
    co_await Seconds(static_cast<float>(slots.size()) * CardBeforeCard + FlightSeconds);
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
