/*
 * Fetches the trophy board whenever the popup is initialized and shows it in a list that asks for
 * its rows by index. Initialize empties the list and asks the server; the answer goes through Show
 * into `_scores`, from which the Bind callback set in OnCreated fills a row. The scores and the
 * list's row count change together, in Show.
 */
#include "services/accounts/PopupLeaderboards.h"

#include "backend/ServerAPI.h"
#include "core/popups/PopUpManager.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterPopup<PopupLeaderboards> registered("PopupLeaderboards", "popups/leaderboards");

// A row of the board.
class TrophyScoreItem : public Component {
public:
    Ref<Text> Place, Label, Trophies;
    Ref<Image> Avatar, Flag, Ground;
    Color DefaultColor, OwnColor;

    // Sets every text, picture and tint, so nothing remains of a score that the same row showed
    // before.
    void Show(const TrophyScoreDTO& score) {
        const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
        Place->Value = std::to_string(score.Place) + ".";
        Label->Value = Text::EscapeLine(score.Name);
        Trophies->Value = ToTrophiesFormat(score.Score);
        Avatar->Sprite = sprites.GetPlayerAvatar(score.Avatar);
        Flag->Sprite = sprites.GetPlayerFlag(score.CountryCode);
        // The player's own row is told by his id, since names may repeat. The other case must set
        // DefaultColor, or a reused row would keep OwnColor.
        Ground->Tint = score.PlayerId == PlayerData::Self->Profile.Id ? OwnColor : DefaultColor;
    }

    static void Describe(auto& type) {
        type.Field("Place", &TrophyScoreItem::Place);
        type.Field("Label", &TrophyScoreItem::Label);
        type.Field("Trophies", &TrophyScoreItem::Trophies);
        type.Field("Avatar", &TrophyScoreItem::Avatar);
        type.Field("Flag", &TrophyScoreItem::Flag);
        type.Field("Ground", &TrophyScoreItem::Ground);
        type.Field("DefaultColor", &TrophyScoreItem::DefaultColor);
        type.Field("OwnColor", &TrophyScoreItem::OwnColor);
    }
};
static const RegisterComponent<TrophyScoreItem> registeredScore("TrophyScoreItem");

void PopupLeaderboards::OnCreated() {
    // The index isn't checked, so it has to stay below the size that Show last gave to Reset.
    List->Bind = [this](Object& row, int index) {
        row.Get<TrophyScoreItem>()->Show(_scores[static_cast<std::size_t>(index)]);
    };
}

void PopupLeaderboards::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    Show({});
    // Has to come after Show({}), which clears the notice as well as the old scores.
    Notice->Value = Localization::Translate("Services/Leaderboards/Loading");
    // The answer may arrive when the popup is gone, hence the Ref that is tested before use.
    ServerAPI::AccountAPI::GetScores([self = Ref<PopupLeaderboards>(this)](const auto& result) {
        if (self) self->Show(result.Data);
    });
}

void PopupLeaderboards::Show(std::vector<TrophyScoreDTO> scores) {
    _scores = std::move(scores);
    Notice->Value = "";
    List->Reset(static_cast<int>(_scores.size()));
}

void ShowLeaderboards() { PopUpManager::ShowPage<PopupLeaderboards>(PopupPriority::Top); }

}  // namespace vexa
