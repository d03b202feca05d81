#pragma once

#include "menu/main/StateMainScreenViewBase.h"
#include "player/record/PlayerEditedEvent.h"
#include "player/record/UIUpdateManager.h"
#include "social/team/TeamInformationUpdateEvent.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// The bar above every page: the player's name and team, and what he has. When UIUpdateManager announces that he has
// gained something, the number counts up to its new value.
class MainScreenTopPanel : public Component {
public:
    Ref<Text> inspSCValueText;  // coins
    Ref<Text> inspHCValueText;  // gems
    Ref<Text> inspPlayerTrophiesText;
    Ref<Text> NextGoal;  // what the player reaches next in his career, and at how many trophies
    Ref<Text> inspPlayerNameText;
    Ref<Text> inspTeamNameText;
    Ref<Text> inspPlayerLVLText;
    Ref<Image> inspPlayerAvatarImage;
    Ref<Image> inspPlayerFlagImage;
    Ref<Image> inspPlayerXPProgress;

    void Initialize(StateMainScreen& stateMainScreen);
    // Shows what the player has now, without counting up.
    void Refresh();
    bool IsCounting() const;
    // For how many seconds the number counts up when the player has gained `gain` coins or gems.
    static float CalculateCurrencyGainEffectTime(std::string_view curId, int gain);
    void OnSettingsButtonClicked();
    void OnPlayerProfileButtonClicked();

    static void Describe(auto& type) {
        type.Field("inspSCValueText", &MainScreenTopPanel::inspSCValueText);
        type.Field("inspHCValueText", &MainScreenTopPanel::inspHCValueText);
        type.Field("inspPlayerTrophiesText", &MainScreenTopPanel::inspPlayerTrophiesText);
        type.Field("NextGoal", &MainScreenTopPanel::NextGoal);
        type.Field("inspPlayerNameText", &MainScreenTopPanel::inspPlayerNameText);
        type.Field("inspTeamNameText", &MainScreenTopPanel::inspTeamNameText);
        type.Field("inspPlayerLVLText", &MainScreenTopPanel::inspPlayerLVLText);
        type.Field("inspPlayerAvatarImage", &MainScreenTopPanel::inspPlayerAvatarImage);
        type.Field("inspPlayerFlagImage", &MainScreenTopPanel::inspPlayerFlagImage);
        type.Field("inspPlayerXPProgress", &MainScreenTopPanel::inspPlayerXPProgress);
    }

private:
    void RefreshPlayer();
    void ShowNextGoal();
    // The label of a currency; null for one that the bar doesn't show.
    Text* LabelOf(std::string_view currency) const;
    void OnCurrencyIncreased(const CurrencyIncreasedEvent& event);
    void OnCurrencyDecreased(const CurrencyDecreasedEvent& event);
    void OnCareerTrophiesUpdated(const CareerTrophyUpdateEvent& event);
    // Shows the experience at once. But a new level waits a moment, until the upgrade that brought it has been shown.
    void OnExperienceUpdated(const ExperienceUpdateEvent& event);
    void ShowExperience(const ExperienceUpdateEvent& event);
    void OnTeamInformationUpdated(const TeamInformationUpdateEvent& event);
    void OnPlayerEdited(const PlayerEditedEvent& event);

    // While new levels of the player wait to be shown, this is the level that he had before them. Otherwise it is 0.
    int _levelBeforeUpgrades = 0;
    int _newestLevel = 0;       // the level that the player has reached
    float _newestProgress = 0;  // how much of the way to the next level he has behind him, from 0 to 1
};

}  // namespace vexa
