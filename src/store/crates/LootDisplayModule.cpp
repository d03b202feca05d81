#include "store/crates/LootDisplayModule.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/ItemConversions.h"
#include "player/record/PlayerData.h"
#include "player/record/UIUpdateManager.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"
#include "store/crates/ContainerShowcase.h"
#include "store/crates/UICardFlippable.h"
#include "store/crates/UICardLootCollection.h"

// A crate drops in and waits for a tap. It bursts open, and cards fly out of it. They lie face down until the player
// turns them, one by one or all together. When a card brings a car that he can drive from now on, the car shows itself
// on the menu's stage. In the end a button leads on. Cards that came out of no crate lie face up from the start.
//
// One card of a crate may be locked: only VIP players get it. It can't be turned, and the player may leave it there. A
// button beside the others offers him to become a VIP.
namespace vexa {

static const RegisterComponent<LootDisplayModule> registered("LootDisplayModule");

static void PopIn(const Ref<Button>& button) {
    button->Owner().SetActive(true);
    Scale(button->Owner(), 1, 0.3f).From(Vector3{}).SetEase(Ease::OutBack);
}

void LootDisplayModule::OnCreated() {
    inspOpenButton->Clicked.Add(this, [this] { _isOpened = true; });
    inspRevealAllButton->Clicked.Add(this, [this] {
        _mayTurnAll = false;
        inspRevealAllButton->Owner().SetActive(false);
        Start(inspCardsCollection->FlipAllCards());
    });
    inspContinueButton->Clicked.Add(this, [this] { Finish(); });
    VipButton->Clicked.Add(this, [] { ShowStoreOffer(Purchaser::VIPProduct); });
}

void LootDisplayModule::DisplayLoot(const Loot& loot, std::function<void()> onFinished) {
    Clear();
    _onFinished = std::move(onFinished);
    inspLootBoxSprite->Sprite = loot.ChestIcon;
    OpenCrate->Sprite = "open-" + loot.ChestIcon;
    CrateFront->Sprite = "front-" + loot.ChestIcon;
    CreateCards(loot);
    const bool isCrate = !loot.ChestIcon.empty();
    Start(Reveal(isCrate));
}

void LootDisplayModule::Clear() {
    StopAllRoutines();
    inspCardsCollection->ClearAndDestroyCollectionItems();
    Title->Value = News->Value = "";
    _lockedCards.clear();
    HideCrateAndCar();
    _isOpened = false;
    inspContinueButton->Owner().SetActive(false);
    inspChestOpenFx->Owner().SetActive(false);
    inspHalo->SetActive(false);
}

void LootDisplayModule::HideCrateAndCar() {
    _showsCar = _mayTurnAll = false;
    inspShowcaseContainer->Close();
    // The menu behind the loot is dark and blurred, except while a new car shows itself there.
    Shade->Alpha = 1;
    ShadeVeil->SetEnabled(true);
    Crate->SetActive(false);
    CrateFront->Owner().SetActive(false);
    for (const Ref<Button>& button : {inspOpenButton, inspRevealAllButton, VipButton}) button->Owner().SetActive(false);
}

// Several crates that are opened at once may hold the same card or currency: one card shows the sum.
static Loot Gathered(const Loot& loot) {
    Loot all;
    for (const CurrencyDrop& currency : loot.Currencies) {
        const auto same = std::ranges::find(all.Currencies, currency.Id, &CurrencyDrop::Id);
        if (same == all.Currencies.end())
            all.Currencies.push_back(currency);
        else
            same->Amount += currency.Amount;
    }
    for (const auto& stack : loot.Cards) {
        const auto same = std::ranges::find(all.Cards, stack->Id, [](const auto& card) { return card->Id; });
        if (same != all.Cards.end()) {
            (*same)->Amount += stack->Amount;
            continue;
        }
        // A card that the catalog doesn't know isn't shown, so any type will do for it.
        const CarPartType type = stack->BaseData() ? stack->BaseData()->Type : CarPartType::Car;
        const auto copy = ConvertToInventoryStack({stack->Id, stack->Amount, type});
        all.Cards.push_back(copy);
    }
    return all;
}

void LootDisplayModule::CreateCards(const Loot& loot) {
    const Loot gathered = Gathered(loot);
    for (const CurrencyDrop& currency : gathered.Currencies)
        if (auto* card = AddCard(inspUICardFlippableCurrency, RarityId::Common)) card->Card->OnCreation(currency);
    for (const auto& stack : gathered.Cards) CreateCard(stack);
    for (const Sprite& picture : loot.Pictures)
        if (auto* card = AddCard(PictureCard, RarityId::Common)) card->Card->OnCreation(picture);
    Title->Value = loot.Title;
    News->Value = loot.News;
    for (const auto& stack : loot.VipCards) {
        UICardFlippable* card = CreateCard(stack);
        if (!card) continue;
        card->SetVipLock(true);
        _lockedCards.push_back({card, stack});
    }
}

UICardFlippable* LootDisplayModule::CreateCard(const std::shared_ptr<InventoryCardData>& stack) {
    const CardAssetData* asset = stack->BaseData();
    UICardFlippable* card = asset ? AddCard(inspUICardFlippable, asset->RarityId()) : nullptr;
    if (!card) return nullptr;
    FillCard(*card, stack);
    return card;
}

void LootDisplayModule::FillCard(UICardFlippable& card, const std::shared_ptr<InventoryCardData>& stack) {
    const CardGain gain = GainOf(*stack);
    card.Card->OnCreation(stack, gain.IsNew ? CardStatus::New : CardStatus::Gained);
    card.OnTurned = {};
    if (gain.UnlocksCar) card.OnTurned = [this, id = stack->Id] { return OpenShowcase(id); };
}

UICardFlippable* LootDisplayModule::AddCard(const std::string& templateName, RarityId rarity) {
    Object* object = Instantiate(templateName, &inspCardsCollection->Owner());
    auto* card = object ? object->Get<UICardFlippable>() : nullptr;
    if (!card) return nullptr;
    card->Prepare(rarity);
    if (auto* button = object->Get<Button>())
        button->Clicked.Add(card, [this, card] {
            if (inspCardsCollection->MayFlip()) card->Flip();
        });
    inspCardsCollection->AddItem(*card);
    return card;
}

void LootDisplayModule::OnFrame() {
    if (_lockedCards.empty() || !PlayerData::Self->Profile.IsVIP) return;
    // The player has become a VIP while the locked cards lie here.
    VipButton->Owner().SetActive(false);
    for (const auto& [card, stack] : std::exchange(_lockedCards, {})) {
        GiveVipCard(stack);
        if (!card) continue;
        // GainOf knows nothing of a stack until it is in the inventory. So only now the card can say that it is new.
        FillCard(*card, stack);
        card->SetVipLock(false);
        card->Flip();
    }
}

Routine LootDisplayModule::Reveal(bool isCrate) {
    if (inspCardsCollection->Cards().empty()) {
        co_await NextFrame();  // by then this screen has opened, and can be ended
        Finish();
        co_return;
    }
    if (isCrate)
        co_await RevealCrate();
    else
        co_await RevealFaceUp();
    PopIn(inspContinueButton);
}

void LootDisplayModule::Finish() {
    Clear();
    SoundManager::StopAllBarFillLoop();
    const auto finished = std::exchange(_onFinished, {});
    if (finished) finished();
    UIUpdateManager::Instance().CheckForAllUpdates();  // the counters on the screen now count up by what was gained
}

Routine LootDisplayModule::RevealCrate() {
    co_await ShowClosedCrate();
    co_await BurstCrateOpen();
    _mayTurnAll = true;
    PopIn(inspRevealAllButton);
    if (!_lockedCards.empty()) PopIn(VipButton);
    co_await inspCardsCollection->Display();
    co_await Until([this] { return inspCardsCollection->AreAllDone(); });
    _mayTurnAll = false;
    inspRevealAllButton->Owner().SetActive(false);
    co_await Seconds(0.45f);
}

Routine LootDisplayModule::RevealFaceUp() {
    for (const auto& card : inspCardsCollection->Cards()) card->FlipToFrontSide();
    if (!Title->Value.empty()) ShowNews();
    SoundManager::PlayUISound("UI_main_jngl_reward");
    co_await inspCardsCollection->Display();
    // The numbers pop up. A card out of a crate does that by itself when the player turns it.
    for (const auto& card : inspCardsCollection->Cards()) card->CardDataUpdate();
}

void LootDisplayModule::ShowNews() {
    inspHalo->SetActive(true);
    Scale(*inspHalo, 1, 0.6f).From(Vector3{}).SetEase(Ease::OutCubic);
    Scale(Title->Owner(), 1, 0.35f).From(Vector3{}).SetEase(Ease::OutBack);
    Scale(News->Owner(), 1, 0.3f).From(Vector3{}).SetDelay(0.35f).SetEase(Ease::OutBack);
    ThrowConfetti();
}

Routine LootDisplayModule::ShowClosedCrate() {
    Crate->SetActive(true);
    Crate->SetLocalRotation({});
    Crate->Get<Rect>()->Position = {};
    inspLootBoxSprite->Owner().SetActive(true);
    OpenCrate->Owner().SetActive(false);
    inspHalo->SetActive(true);
    Scale(*inspHalo, 1, 0.6f).From(Vector3{}).SetEase(Ease::OutCubic);
    // The crate drops in, and settles.
    MoveY(*Crate->Get<Rect>(), 0, 0.4f).From(420.0f).SetEase(Ease::InQuad);
    co_await Scale(*Crate, Vector3{0.94f, 1.08f, 1}, 0.4f).From(Vector3{0.8f, 1, 1}).Done();
    co_await Scale(*Crate, Vector3{1.14f, 0.84f, 1}, 0.08f).SetEase(Ease::OutQuad).Done();
    co_await Scale(*Crate, 1, 0.25f).SetEase(Ease::OutBack).Done();
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    Tween breathing = Scale(*Crate, 1.05f, 0.7f).SetEase(Ease::InOutSine).SetLoops(ForEver, ThereAndBack);
    PopIn(inspOpenButton);
    co_await Until([this] { return _isOpened; });
    breathing.Kill();
    inspOpenButton->Owner().SetActive(false);
}

Routine LootDisplayModule::BurstCrateOpen() {
    SoundManager::PlayUISound("UI_main_jngl_lootbox");
    constexpr int Swings = 8;
    PunchRotation(*Crate, {0, 0, 7}, 0.4f, Swings);
    co_await Scale(*Crate, Vector3{1.2f, 0.82f, 1}, 0.4f).SetEase(Ease::InQuad).Done();
    Crate->SetLocalScale(Vector3::One);
    inspLootBoxSprite->Owner().SetActive(false);

    // The open crate has two halves, so that cards can rise between them. Once the last card is out, both sink and
    // fade.
    constexpr float ground = -150;    // canvas units, from the crate's middle
    constexpr float opening = 0.25f;  // seconds until the first card rises
    const float untilEmpty = opening + UICardLootCollection::SecondsToRise;
    for (const Ref<Image>& part : {OpenCrate, CrateFront}) {
        Object& half = part->Owner();
        Rect& rect = *half.Get<Rect>();
        part->Tint.A = 1;
        rect.Position.Y = ground;
        half.SetActive(true);
        Scale(half, 1, 0.3f).From(Vector3{1.2f, 0.6f, 1}).SetEase(Ease::OutBack);
        MoveY(rect, ground - 320, 0.3f).SetDelay(untilEmpty).SetEase(Ease::InQuad);
        Fade(*part, 0, 0.2f).SetDelay(untilEmpty + 0.08f);
    }

    Object& light = inspChestOpenFx->Owner();
    light.SetActive(true);
    inspChestOpenFx->Tint.A = 0.8f;
    Scale(light, 1.5f, 0.45f).From(Vector3{0.2f, 0.2f, 1}).SetEase(Ease::OutCubic);
    Fade(*inspChestOpenFx, 0, 0.5f).SetDelay(0.15f);
    ThrowConfetti();
    co_await Seconds(opening);
}

Routine LootDisplayModule::OpenShowcase(std::string carId) {
    // A second new car waits until the show of the first is over.
    co_await Until([this] { return !_showsCar; });
    _showsCar = true;
    co_await Seconds(0.35f);
    // The cards are hidden by their size: switching them off would end the routines that turn them.
    Object& cards = inspCardsCollection->Owner();
    const Vector3 size = cards.LocalScale();
    cards.SetLocalScale({});
    inspHalo->SetActive(false);
    inspRevealAllButton->Owner().SetActive(false);
    VipButton->Owner().SetActive(false);
    Fade(*Shade, 0, 0.3f);
    ShadeVeil->SetEnabled(false);
    co_await inspShowcaseContainer->Show(std::move(carId));
    ShadeVeil->SetEnabled(true);
    Fade(*Shade, 1, 0.2f);
    inspHalo->SetActive(true);
    inspRevealAllButton->Owner().SetActive(_mayTurnAll);
    VipButton->Owner().SetActive(!_lockedCards.empty());
    cards.SetLocalScale(size);
    _showsCar = false;
}

void LootDisplayModule::OnEnabled() {
    const bool hasLoot = _onFinished != nullptr;
    if (!hasLoot) return;  // this screen has just been opened, and DisplayLoot is called next
    // Another screen has covered this one, and its routines have ended. So all cards now lie turned in their places.
    HideCrateAndCar();
    inspCardsCollection->PutIntoPlace();
    for (const auto& card : inspCardsCollection->Cards())
        if (!card->IsVipLocked()) card->FlipToFrontSide();
    PopIn(inspContinueButton);
    if (!_lockedCards.empty()) PopIn(VipButton);
}

void LootDisplayModule::ThrowConfetti() {
    static constexpr const char* colors[] = {"#FFC933", "#FF7A2F", "#35D0E8", "#8F5DF2", "#3FC45C", "#FFF4E2"};
    Random& random = Random::Shared();
    for (std::size_t i = 0; i < 36; ++i) {
        Object& piece = Object::Create("Confetti", &Owner());
        auto& rect = piece.Add<Rect>();
        rect.Size = {random.Range(8.0f, 14.0f), random.Range(12.0f, 22.0f)};
        auto& image = piece.Add<Image>();
        image.TouchTarget = false;
        image.Tint = Color::Hex(colors[i % std::size(colors)]);
        const float angle = random.Range(0.0f, 2 * Pi);
        const Vector2 thrown = Vector2{std::cos(angle), std::sin(angle)} * random.Range(180.0f, 460.0f);
        const float seconds = random.Range(0.35f, 0.6f);
        Rotate(piece, {0, 0, random.Range(-720.0f, 720.0f)}, 1.6f);
        Move(rect, thrown, seconds).SetEase(Ease::OutCubic);
        MoveY(rect, thrown.Y - 420, 1.1f).SetDelay(seconds).SetEase(Ease::InQuad);
        Fade(image, 0, 0.4f).SetDelay(seconds + 0.7f).OnComplete([&piece] { piece.Destroy(); });
    }
}

}  // namespace vexa
