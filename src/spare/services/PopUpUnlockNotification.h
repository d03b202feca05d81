#pragma once

#include <optional>

#include "core/popups/PopUpManager.h"
#include "gamedata/CardTypes.h"

namespace engine {
class Image;
}

namespace vexa {

enum class ThemeInfo { Desert = 0, Winter = 1, Moon = 2 };
inline constexpr std::string_view ThemeInfoNames[] = {"Desert", "Winter", "Moon"};
constexpr std::span<const std::string_view> NamesOf(ThemeInfo) { return ThemeInfoNames; }

// What the player may use from now on.
struct UnlockData {
    std::vector<BaseCar> NewCars;
    std::vector<ThemeInfo> NewThemes;
    std::optional<int> NewQuality;  // a PartQuality, as a number; the popup below doesn't show it
};

struct PopUpUnlockNotificationContent : PopupBaseContent {
    UnlockData RewardData;
};

class PopUpUnlockNotificationItem : public Component {
public:
    Ref<Image> RewardIcon;
    Ref<Text> RewardDescription;

    void Initialize(std::string_view icon, std::string_view text);

    static void Describe(auto& type) {
        type.Field("RewardIcon", &PopUpUnlockNotificationItem::RewardIcon);
        type.Field("RewardDescription", &PopUpUnlockNotificationItem::RewardDescription);
    }
};

// Lists new cars and track themes, a row each.
class PopUpUnlockNotification : public PopupBase {
public:
    Ref<Object> UnlockContentParent;
    // The template of a row: unlock-row.json, beside this file. The name of a template is its path from content/.
    std::string ItemTemplate = "../src/spare/services/unlock-row";
    std::string tempRewardIcon = "star";       // sprite of every row
    std::function<void()> ConfirmationAction;  // set by the code that shows the popup

    void Initialize(PopupBaseContent& content) override;
    void ConfirmationButtonClick();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("UnlockContentParent", &PopUpUnlockNotification::UnlockContentParent);
        type.Field("ItemTemplate", &PopUpUnlockNotification::ItemTemplate);
        type.Field("tempRewardIcon", &PopUpUnlockNotification::tempRewardIcon);
    }

private:
    void AddRow(const std::string& term);  // `term` is the name of the row's text
};

}  // namespace vexa
