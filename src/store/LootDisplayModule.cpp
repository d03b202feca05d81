/*
 * Plays the scene that shows a player's winnings. DisplayLoot clears the last scene, creates
 * hidden cards and starts Reveal, which runs the steps in order: the chest if there is one, the
 * deal, the turning of cards, and the continue button. Presses only set _isOpened or flip cards,
 * and Reveal waits until it sees the result. Continuing clears the scene and reports back to the
 * caller.
 */
#include "store/LootDisplayModule.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "store/UICardFlippable.h"

namespace vexa {

static const RegisterComponent<LootDisplayModule> registered("LootDisplayModule");

static void Show(const Ref<Button>& button, bool visible) {
    button->Owner().SetActive(visible);
    if (!visible) return;
    Scale(button->Owner(), 1, 0.3f).From(Vector3{}).SetEase(Ease::OutBack);
}

void LootDisplayModule::OnCreated() {
    inspOpenButton->Clicked.Add(this, [this] { _isOpened = true; });
    inspRevealAllButton->Clicked.Add(this, [this] {
        // Hidden at the first press, so that TurnAll can't be started twice for the same cards.
        inspRevealAllButton->Owner().SetActive(false);
        Start(TurnAll());
    });
    inspContinueButton->Clicked.Add(this, [this] {
        Clear();
        SoundManager::StopAllBarFillLoop();
        // The callback is taken out before it is called. So it may itself call DisplayLoot, and
        // the new callback stored there isn't lost.
        if (const auto finished = std::exchange(_onFinished, {})) finished();
    });
}

void LootDisplayModule::DisplayLoot(const Loot& loot, const Sprite& chestIcon, std::function<void()> onFinished) {
    Clear();
    _onFinished = std::move(onFinished);
    inspLootBoxSprite->Sprite = chestIcon;
    CreateCards(loot);
    // An empty icon means loot without a chest, whose cards are shown by their fronts at once.
    Start(Reveal(!chestIcon.empty()));
}

void LootDisplayModule::Clear() {
    // Routines stop first, because Reveal and TurnAll still use the cards that are destroyed next.
    StopAllRoutines();
    for (const auto& card : _cards)
        if (card) card->Owner().Destroy();
    _cards.clear();
    _isOpened = false;
    for (const auto& button : {inspOpenButton, inspRevealAllButton, inspContinueButton})
        button->Owner().SetActive(false);
    inspLootBoxSprite->Owner().SetActive(false);
    inspHalo->SetActive(false);
}

// Returns null when the template yields no UICardFlippable, and that reward is then left out. A
// new card stays hidden until DealCards reaches it.
UICardFlippable* LootDisplayModule::AddCard(const std::string& templateName, RarityId rarity) {
    Object* object = Instantiate(templateName, inspCardsCollection);
    auto* card = object ? object->Get<UICardFlippable>() : nullptr;
    if (!card) return nullptr;
    card->Prepare(rarity);
    object->SetActive(false);
    if (auto* button = object->Get<Button>()) button->Clicked.Add(card, [card] { card->Flip(); });
    _cards.push_back(card);
    return card;
}

void LootDisplayModule::CreateCards(const Loot& loot) {
    for (const CurrencyDrop& currency : loot.Currencies)
        if (auto* card = AddCard(inspUICardFlippableCurrency, RarityId::Common)) card->Card->OnCreation(currency);
    for (const auto& stack : loot.Cards) CreateCard(stack);
    for (const Sprite& picture : loot.Pictures)
        if (auto* card = AddCard(inspUICardFlippable, RarityId::Common)) card->Card->OnCreation(picture);
}

void LootDisplayModule::CreateCard(const std::shared_ptr<InventoryCardData>& stack) {
    const CardAssetData* asset = stack->BaseData();
    UICardFlippable* card = asset ? AddCard(inspUICardFlippable, asset->RarityId()) : nullptr;
    if (!card) return;
    const auto owned = PlayerData::Self->Inventory.GetCardIfItExists(stack->Id);
    // This counts on the loot being in the inventory already. If the stack has 5 cards, 5 owned at
    // level 1 means that none were there before, so it is New; 8 owned means that 3 were, so it is
    // Gained.
    const bool isNew = owned && owned->StatLevel <= 1 && owned->Amount <= stack->Amount;
    card->Card->OnCreation(stack, isNew ? CardStatus::New : CardStatus::Gained);
}

Routine LootDisplayModule::Reveal(bool isChest) {
    if (isChest) {
        co_await OfferChest();
        co_await OpenChest();
    } else {
        for (const auto& card : _cards) card->ShowFront();
        SoundManager::PlayUISound("UI_main_jngl_reward");
    }
    co_await DealCards();
    if (!AreAllTurned()) {
        Show(inspRevealAllButton, true);
        co_await Until([this] { return AreAllTurned(); });
        inspRevealAllButton->Owner().SetActive(false);
        co_await Seconds(0.45f);
    }
    Show(inspContinueButton, true);
}

Routine LootDisplayModule::OfferChest() {
    Object& crate = inspLootBoxSprite->Owner();
    crate.SetActive(true);
    // OpenChest leaves the picture faded out, so the next chest needs its tint back.
    inspLootBoxSprite->Tint.A = 1;
    crate.SetLocalRotation({});
    inspHalo->SetActive(true);
    Scale(*inspHalo.Get(), 1, 0.6f).From(Vector3{}).SetEase(Ease::OutCubic);
    co_await Scale(crate, 1, 0.45f).From(Vector3{}).SetEase(Ease::OutBack).Done();
    Tween breathing = Scale(crate, 1.05f, 0.7f).SetEase(Ease::InOutSine).SetLoops(-1, true);
    Show(inspOpenButton, true);
    co_await Until([this] { return _isOpened; });
    // This tween loops without end, and would otherwise compete with OpenChest for the crate's
    // scale.
    breathing.Kill();
    inspOpenButton->Owner().SetActive(false);
}

Routine LootDisplayModule::OpenChest() {
    Object& crate = inspLootBoxSprite->Owner();
    SoundManager::PlayUISound("UI_main_jngl_lootbox");
    PunchRotation(crate, {0, 0, 9}, 0.5f, 8, 1);
    co_await Scale(crate, 1.25f, 0.45f).SetEase(Ease::InQuad).Done();
    ThrowConfetti();
    // These two aren't awaited, so the first cards are dealt while the chest still grows and
    // fades.
    Scale(crate, 2.2f, 0.25f).SetEase(Ease::OutQuad);
    Fade(*inspLootBoxSprite.Get(), 0, 0.25f);
}

Routine LootDisplayModule::DealCards() {
    constexpr int perRow = 6;
    constexpr Vector2 step{196, 262};
    const int count = static_cast<int>(_cards.size());
    const int rows = std::max(1, (count + perRow - 1) / perRow);
    constexpr float width = 1150, largest = 1.35f;
    // A single row shrinks or grows to the width: 6 cards get 1150 / 1176, about 0.98, while 4
    // would get 1.47 and are held at 1.35.
    const float fitting = std::min(width / (static_cast<float>(count) * step.X), largest);
    inspCardsCollection->SetLocalScale(Vector3::One * (rows > 1 ? 0.8f : fitting));
    for (int i = 0; i < count; ++i) {
        const int row = i / perRow;
        const int inRow = std::min(perRow, count - row * perRow);
        // Each row is centred by its own count. Of 8 cards, the last two form the second row, at x
        // -98 and 98 and y -131, below the first row at y 131.
        const Vector2 place{(static_cast<float>(i % perRow) - static_cast<float>(inRow - 1) / 2) * step.X,
                            (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)) * step.Y};
        Object& card = _cards[static_cast<std::size_t>(i)]->Owner();
        card.SetActive(true);
        Move(*card.Get<Rect>(), place, 0.45f).From(Vector2{}).SetEase(Ease::OutBack);
        Scale(card, 1, 0.35f).From(Vector3{}).SetEase(Ease::OutQuad);
        co_await Seconds(0.08f);
    }
    co_await Seconds(0.4f);
}

Routine LootDisplayModule::TurnAll() {
    for (std::size_t i = 0; i < _cards.size(); ++i) {
        // Checked just before each flip, since the player may turn cards by hand during the
        // pauses.
        if (_cards[i]->IsFlipped()) continue;
        _cards[i]->Flip();
        co_await Seconds(0.22f);
    }
}

// Also true when there are no cards, so Reveal then goes straight on to the continue button.
bool LootDisplayModule::AreAllTurned() const {
    return std::ranges::all_of(_cards, [](const auto& card) { return card->IsFlipped(); });
}

void LootDisplayModule::ThrowConfetti() {
    static constexpr const char* colors[] = {"#FFC933", "#FF7A2F", "#35D0E8", "#8F5DF2", "#3FC45C", "#FFF4E2"};
    Random& random = Random::Shared();
    for (int i = 0; i < 36; ++i) {
        Object& piece = Object::Create("Confetti", &Owner());
        auto& rect = piece.Add<Rect>();
        rect.Size = {random.Range(8.0f, 14.0f), random.Range(12.0f, 22.0f)};
        auto& image = piece.Add<Image>();
        image.TouchTarget = false;
        image.Tint = Color::Hex(colors[i % 6]);
        const float angle = random.Range(0.0f, 2 * Pi);
        const Vector2 thrown = Vector2{std::cos(angle), std::sin(angle)} * random.Range(180.0f, 460.0f);
        const float seconds = random.Range(0.35f, 0.6f);
        Rotate(piece, {0, 0, random.Range(-720.0f, 720.0f)}, 1.6f);
        Move(rect, thrown, seconds).SetEase(Ease::OutCubic);
        // The fall waits until the throw is over. With a throw of 0.5 seconds, the piece falls
        // from 0.5 to 1.6 and fades from 1.2 to 1.6, so it is destroyed just as it lands.
        MoveY(rect, thrown.Y - 420, 1.1f).SetDelay(seconds).SetEase(Ease::InQuad);
        Fade(image, 0, 0.4f).SetDelay(seconds + 0.7f).OnComplete([&piece] { piece.Destroy(); });
    }
}

}  // namespace vexa
