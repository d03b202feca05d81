#pragma once

#include "core/popups/PopupBase.h"

namespace engine {
class Image;
}

namespace vexa {

class NotificationIndicator;
class ProgressBar;

// The player's name, face, country, team and level; the template adds his statistics. From here he changes his name and
// face, and reads his mail.
class PlayerInfoEditPanel : public PopupBase {
public:
    Ref<Text> PlayerName, TeamName, Level;
    Ref<Image> Avatar, Flag;
    Ref<ProgressBar> LevelProgress;
    Ref<NotificationIndicator> MailBadge;

    void Initialize(PopupBaseContent& content) override;
    void OnEditPlayerClicked();      // opens the popup for his name and face
    void OnNewsFeedButtonClicked();  // opens the mailbox

    static void Describe(auto& type) {
        using T = PlayerInfoEditPanel;
        PopupBase::Describe(type);
        type.Field("PlayerName", &T::PlayerName);
        type.Field("TeamName", &T::TeamName);
        type.Field("Level", &T::Level);
        type.Field("Avatar", &T::Avatar);
        type.Field("Flag", &T::Flag);
        type.Field("LevelProgress", &T::LevelProgress);
        type.Field("MailBadge", &T::MailBadge);
    }

private:
    void ShowLevel();
};

// Opens the panel.
void ShowPlayerInfo();

}  // namespace vexa
