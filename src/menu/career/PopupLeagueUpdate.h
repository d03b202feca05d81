#pragma once

#include "core/popups/PopUpManager.h"
#include "progression/PlayerProgressionManager.h"

namespace engine {
class Image;
}

namespace vexa {

struct RacingLeague;

struct PopupLeagueUpdateContent : PopupBaseContent {
    ProgressionUpdatedEvent Update;
};

// Tells the player that his tier in the career has changed. When the change has opened a league, the popup shows that
// league, too.
class PopupLeagueUpdate : public PopupBase {
public:
    Ref<Image> inspLeagueTierIcon;
    Ref<Text> inspLeagueTitle, Message;
    Ref<Object> LeaguesButton;  // shown when a league has opened

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void OnOkClicked() { Deactivate(); }
    void GoToLeagues();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspLeagueTierIcon", &PopupLeagueUpdate::inspLeagueTierIcon);
        type.Field("inspLeagueTitle", &PopupLeagueUpdate::inspLeagueTitle);
        type.Field("Message", &PopupLeagueUpdate::Message);
        type.Field("LeaguesButton", &PopupLeagueUpdate::LeaguesButton);
    }

private:
    ProgressionUpdatedEvent _update;
};

// Opens the popup when the update has changed the player's tier.
void ShowLeagueUpdate(const ProgressionUpdatedEvent& update);

}  // namespace vexa
