/*
 * Fills the player's panel from PlayerData and leads on to the name prompt and the mailbox.
 * Initialize writes the fields once, the level through ShowLevel, and nothing here listens for
 * later changes. A new name therefore appears when the panel is initialized again, which
 * OnEditPlayerClicked arranges by handing ShowPlayerInfo to the prompt.
 */
#include "social/PlayerInfoEditPanel.h"

#include "backend/GameConfig.h"
#include "core/flow/BaseController.h"
#include "core/popups/PopUpManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "core/widgets/NotificationIndicator.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "social/PopupNameChangePrompt.h"
#include "social/mail/StateMailbox.h"

namespace vexa {

using Panel = PlayerInfoEditPanel;
static const RegisterPopup<Panel> registered("PlayerInfoEditPanel", "popups/player-info");
static const RegisterCall<&Panel::OnEditPlayerClicked> edits("PlayerInfoEditPanel.Edit");
static const RegisterCall<&Panel::OnNewsFeedButtonClicked> opensMailbox("PlayerInfoEditPanel.Mail");

void Panel::Initialize(PopupBaseContent& content) {
    WireMask([this] { Deactivate(); });  // for a tap beside the panel
    const PlayerProfile& profile = PlayerData::Self->Profile;
    // Only the name is escaped; the icon is appended afterwards so that EscapeLine doesn't touch
    // it.
    PlayerName->Value = Text::EscapeLine(profile.Name) + (profile.IsVIP ? TextIcons::Vip : "");
    const std::string& team = PlayerData::Self->TeamInfo.TeamName;
    TeamName->Value = team.empty() ? Localization::Translate("Profile/No Team") : Text::EscapeLine(team);
    Avatar->Sprite = MasterCatalog::SpriteCatalog().CurrentAvatar();
    Flag->Sprite = MasterCatalog::SpriteCatalog().CurrentFlag();
    MailBadge->Initialize(static_cast<int>(MailRewards::Waiting().size()));
    ShowLevel();
}

void Panel::ShowLevel() {
    const PlayerProgression& progression = PlayerData::Self->Progression;
    const std::vector<int>& limits = GameConfig::CardStackUpgrade.CumulativeXPtoPlayerLevel;
    // A level below 1 counts as 1, because `level - 1` is used as an unsigned index below and
    // would wrap around at 0.
    const auto level = static_cast<std::size_t>(std::max(progression.Level, 1));
    // `limits[level]` is where the next level begins. Where that entry is absent, the player is
    // shown at the maximum: with three limits, from level 3 on.
    if (progression.IsMaxLevel() || level >= limits.size()) {
        Level->Value = Localization::Translate("General/Terms/Max");
        LevelProgress->SetMaxedProgression(ToMoneyFormat(progression.Experience));
        return;
    }
    Level->Value = std::to_string(level);
    // With limits 0, 100 and 250, level 2 and 130 experience, the level began at 100 and the next
    // begins at 250. So 30 of 150 are gained, and the bar stands at 0.2.
    const int levelBegan = limits[level - 1], nextBegins = limits[level];
    const int gained = progression.Experience - levelBegan, needed = nextBegins - levelBegan;
    // The divisor is at least 1 in case two limits are equal. Only the bar is clamped; the two
    // numbers are passed on as they are.
    LevelProgress->SetProgressionInstant(Clamp01(static_cast<float>(gained) / static_cast<float>(std::max(needed, 1))),
                                         gained, needed);
}

void Panel::OnEditPlayerClicked() {
    // Closes first, because ShowNameChange calls ShowPlayerInfo at once when the prompt fails to
    // open, and a later Deactivate could close the panel just reopened.
    Deactivate();
    ShowNameChange(&ShowPlayerInfo);  // this panel opens again when the new name is confirmed
}

void Panel::OnNewsFeedButtonClicked() {
    Deactivate();
    // The search includes inactive objects, since the mailbox is usually not the active state when
    // it is asked for.
    auto* mailbox = World::Instance().FindFirst<StateMailbox>(InactiveToo);
    auto* scene = World::Instance().FindFirst<BaseController>();
    // Without a mailbox or a controller in the scene the tap only closes the panel, and a mailbox
    // that is already active isn't entered again.
    if (mailbox && scene && mailbox->State != StateBase::StateActive) scene->SetActiveState(mailbox);
}

void ShowPlayerInfo() {
    if (PopUpManager* manager = PopUpManager::Instance()) manager->Show<Panel>(std::make_shared<PopupBaseContent>());
}

}  // namespace vexa
