/*
 * Declares a button that gets its league from outside: it keeps references to its parts but no
 * league, so changed league data shows only after another Initialize.
 */
#pragma once

#include "core/UseEngine.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct RacingLeague;

// One league in the strip of a ChangeLeaguePanel.
class LeagueChangeButton : public Component {
public:
    Ref<Image> BackgroundImage;
    Ref<Text> LeagueNameText;
    Ref<Button> ChangeButton;
    Ref<Image> LeagueIcon;

    // All four references must be set before this, as they are used without a check.
    void Initialize(const RacingLeague& league, std::function<void()> onPressed);

    static void Describe(auto& type) {
        type.Field("BackgroundImage", &LeagueChangeButton::BackgroundImage);
        type.Field("LeagueNameText", &LeagueChangeButton::LeagueNameText);
        type.Field("ChangeButton", &LeagueChangeButton::ChangeButton);
        type.Field("LeagueIcon", &LeagueChangeButton::LeagueIcon);
    }
};

}  // namespace vexa
