/*
 * Fills a popup with one row for each newly unlocked car and theme, cars first. Initialize clears
 * the old rows, takes the unlock data from the content and passes a text term for each item to
 * AddRow. The confirm button then closes the popup and runs an optional action.
 */
#include "spare/services/PopUpUnlockNotification.h"

#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"

namespace vexa {

// The popup's template lies beside this file.
static RegisterPopup<PopUpUnlockNotification> registered("PopUpUnlockNotification", "../src/spare/services/unlock");
static RegisterComponent<PopUpUnlockNotificationItem> rowRegistered("PopUpUnlockNotificationItem");
static RegisterCall<&PopUpUnlockNotification::ConfirmationButtonClick> confirmCall("PopUpUnlockNotification.Confirm");

void PopUpUnlockNotificationItem::Initialize(std::string_view icon, std::string_view text) {
    RewardIcon->Sprite = icon;
    RewardDescription->Value = text;
}

void PopUpUnlockNotification::AddRow(const std::string& term) {
    const Object* row = Instantiate(ItemTemplate, UnlockContentParent);
    // A template that yields no object, or one without the row component, is passed over and
    // nothing is filled in.
    auto* item = row ? row->Get<PopUpUnlockNotificationItem>() : nullptr;
    if (item) item->Initialize(tempRewardIcon, Localization::Translate(term));
}

void PopUpUnlockNotification::Initialize(PopupBaseContent& content) {
    // The popup may still have the rows from the last time that it was open.
    for (const auto* row : UnlockContentParent->GetAllInChildren<PopUpUnlockNotificationItem>(InactiveToo))
        row->Owner().Destroy();
    const UnlockData& unlocked = ContentAs<PopUpUnlockNotificationContent>(content).RewardData;
    for (const BaseCar car : unlocked.NewCars) AddRow("CarName " + ValueName(car));
    for (const ThemeInfo theme : unlocked.NewThemes) AddRow("TrackTheme " + ValueName(theme));
}

void PopUpUnlockNotification::ConfirmationButtonClick() {
    Deactivate();
    // Runs after the popup is deactivated. The test is needed because calling an empty
    // std::function throws.
    if (ConfirmationAction) ConfirmationAction();
}

}  // namespace vexa
