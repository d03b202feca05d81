#include "menu/ViewCollection.h"

#include <algorithm>

#include "core/widgets/InGameNotificationPanel.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CarUpgradeController.h"
#include "garage/UICard.h"
#include "menu/MenuController.h"
#include "menu/StateMainScreen.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<ViewCollection> registered("ViewCollection");

static void TellWhereToFind(UICard& card) {
    Tween::KillAll(&card, true);
    PunchRotation(card.Owner(), {0, 0, 3}, 0.4f, 6, 1).SetTarget(&card);
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowTranslatedNotification("Menu/Garage/Where");
}

void ViewCollection::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
}

void ViewCollection::OnChildStateEnded(StateBase& childState) {
    StateMainScreenViewBase::OnChildStateEnded(childState);
    Refresh();
}

void ViewCollection::Open(const std::shared_ptr<InventoryCarData>& car) {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() != this) return;
    CarPage->SelectCar(car);
    menu.SetActiveState(CarPage);
}

void ViewCollection::Refresh() {
    std::vector<std::shared_ptr<InventoryCarData>> owned = PlayerData::Self->Inventory.CarDatas;
    std::ranges::stable_sort(owned, std::greater(), [](const auto& car) {
        return std::pair(car->IsUnlocked(), CardDataCalculator().CalculateCardSpec(car.get()));
    });
    std::vector<const CarValues*> missing;
    for (const CarValues* car : MasterCatalog::AllCars())
        if (!PlayerData::Self->Inventory.HasCard(car->Id)) missing.push_back(car);
    std::ranges::stable_sort(missing, {}, &CarValues::RarityId);

    // Views of an earlier visit are filled again.
    const std::size_t count = owned.size() + missing.size();
    while (Grid->Children().size() < count && Instantiate(CardTemplate, Grid)) {
    }
    for (std::size_t i = 0; i < Grid->Children().size(); ++i) {
        auto& card = *Grid->Children()[i]->Get<UICard>();
        card.Owner().SetActive(i < count);
        if (i < owned.size())
            card.OnCreation(owned[i], CardStatus::Owned, [this, car = owned[i]] { Open(car); });
        else if (i < count)
            card.OnCreation(*missing[i - owned.size()], CardStatus::Unlocked,
                            [card = &card] { TellWhereToFind(*card); });
        if (i < count) card.Owner().Name = card.AssetData()->Name();
    }
    const auto ready = std::ranges::count_if(owned, [](const auto& car) { return car->IsUnlocked(); });
    CountLabel->Value = std::to_string(ready) + " / " + std::to_string(count);
}

}  // namespace vexa
