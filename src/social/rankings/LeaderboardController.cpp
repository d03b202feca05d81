/*
 * Loads one page of a ranking or a highscore list and shows it, with the player's own row repeated
 * in CurrentPlayer. The flag _hasAsked drives the loading: while it is false, OnFrame waits for
 * the login and then fetches, so the other methods clear it to have the page loaded again. Fetch
 * numbers its requests, and only the answer to the latest one reaches Show, which hands the rows
 * to List.
 */
#include "social/rankings/LeaderboardController.h"

#include <algorithm>
#include <utility>

#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"
#include "social/list/UIListScroller.h"
#include "social/list/UITeamLeaderboardItem.h"

namespace vexa {

static const RegisterComponent<LeaderboardController> registered("LeaderboardController");

// A null term hides the notice.
void LeaderboardController::ShowNotice(const char* term) {
    if (!LoadingIndicator) return;
    LoadingIndicator->Owner().SetActive(term != nullptr);
    if (term) LoadingIndicator->Value = Localization::Translate(term);
}

void LeaderboardController::OnEnabled() {
    // Makes OnFrame fetch anew each time the page is enabled. Rows from the last time stay in the
    // list until the answer comes.
    _hasAsked = false;
    if (List->Data().empty()) ShowNotice("Menu/Rankings/Loading");
    // When the game has just started, the login may not be done yet. If it takes too long, the player is told.
    constexpr float secondsForLogin = 5;
    After(secondsForLogin, [this] {
        if (!_hasAsked) ShowNotice("Menu/Rankings/Unreachable");
    });
}

void LeaderboardController::OnFrame() {
    const Backend* backend = Backend::Instance();
    if (_hasAsked || !backend || !backend->HasLoggedIn) return;
    _hasAsked = true;
    Fetch(0, PageSize);
}

void LeaderboardController::SetGlobal(bool isGlobal) {
    const bool isLocal = !isGlobal;
    // Choosing the list that is already chosen doesn't load it again.
    if (isLocal == _isLocal) return;
    _isLocal = isLocal;
    if (_hasAsked) Fetch(0, PageSize);  // if not, OnFrame will fetch the list
}

static constexpr float SecondsToNextTry = 5;

void LeaderboardController::Fetch(int start, int count) {
    Backend* backend = Backend::Instance();
    if (!backend) return;
    if (!backend->HasLoggedIn) {
        _hasAsked = false;  // the page is loaded as soon as the backend knows the player again
        return ShowNotice("Menu/Rankings/Unreachable");
    }
    ShowNotice("Menu/Rankings/Loading");
    const std::string country = _isLocal ? backend->Me.CountryCode : "";
    // A switch between local and global can start a request while another is under way. If 4 and 5
    // are both out, the answer to 4 finds _request at 5 and is dropped, whichever comes first. The
    // Ref tells whether the controller still exists by then.
    const auto answered = [self = Ref<LeaderboardController>(this),
                           number = ++_request](const Backend::HttpRequest& request) {
        if (!self || number != self->_request) return;
        const auto page = Backend::Read<LeaderboardResponse>(request);
        if (!page) {
            LogWarning(request.IsSuccess() ? "Highscore parse error" : "Fetch highscore error");
            self->After(SecondsToNextTry, [self, number] {
                // Checked again, because a newer request may have started during the wait and
                // makes this retry needless.
                if (number == self->_request) self->_hasAsked = false;  // OnFrame fetches again
            });
            // Rows that are already listed stay, without a notice. Only an empty list says that
            // the server can't be reached.
            return self->ShowNotice(self->List->Data().empty() ? "Menu/Rankings/Unreachable" : nullptr);
        }
        self->Show(*page);
    };
    if (isRankLeaderboard)
        backend->ListRanksAtMe(country, start, count, answered);  // around the player, or `start` rows further down
    else
        backend->ListHighscores(LeaderboardName, country, Filter, start, count, answered);
}

static constexpr const char* DefaultAvatar = "UI_sprite_avatar_default";

std::vector<std::shared_ptr<ItemDataBaseModel>> LeaderboardController::RowsOf(const LeaderboardResponse& page,
                                                                              bool isRanking) {
    // Without a backend, no row is taken for the player's own.
    const User* me = Backend::Instance() ? &Backend::Instance()->Me : nullptr;
    std::vector<std::shared_ptr<ItemDataBaseModel>> rows;
    rows.reserve(page.Scores.size());
    for (const LeaderboardItem& score : page.Scores) {
        auto row = std::make_shared<PlayerItemData>();
        const std::string& avatar = score.User.UserData["Avatar"].AsString();
        row->Name = score.User.PublicUsername;
        row->CountryCode = score.User.CountryCode;
        row->Avatar = avatar.empty() ? DefaultAvatar : avatar;
        row->Trophies = isRanking ? score.User.VeterancyRating : static_cast<int>(score.Score);
        const bool isMe = me && score.User.Id == me->Id;
        if (isMe) row->Id = me->UniqueId();  // rows recognise the player by this id
        // Rows that show scores have no room for a team.
        if (isRanking)
            row->TeamName =
                isMe && PlayerData::Self ? PlayerData::Self->TeamInfo.TeamName : score.User.UserData["Team"].AsString();
        rows.push_back(std::move(row));
    }
    return rows;
}

void LeaderboardController::Show(const LeaderboardResponse& page) {
    ShowNotice(page.Scores.empty() ? "Menu/Rankings/Nobody" : nullptr);
    UIListScroller::Items rows = RowsOf(page, isRankLeaderboard);
    // Only the player's own row has an id.
    const auto found = std::ranges::find_if(rows, [](const auto& row) { return !row->Id.empty(); });
    const bool isListed = found != rows.end();
    // Worked out before the rows are moved into the list, after which `found` and `rows` can't be
    // used for it.
    const int ownRow = static_cast<int>(found - rows.begin());
    // Start counts from 0, positions from 1. With a Start of 50 the first row is number 51, and an
    // ownRow of 3 gives position 3 + 51 = 54 below.
    List->FirstPosition = page.Start + 1;
    // In a highscore list `Trophies` holds the score.
    if (!isRankLeaderboard) List->ScoreOf = [](const PlayerItemData& player) { return ToMoneyFormat(player.Trophies); };
    List->SetItems(std::move(rows));
    if (!isListed) {
        if (CurrentPlayer) CurrentPlayer->Owner().SetActive(false);
        return;
    }
    List->ScrollTo(ownRow);
    if (!CurrentPlayer) return;
    CurrentPlayer->Owner().SetActive(true);
    // Read back from the list, which now holds the rows. The cast holds because RowsOf makes
    // nothing but PlayerItemData.
    const auto& mine = static_cast<const PlayerItemData&>(*List->Data()[static_cast<std::size_t>(ownRow)]);
    const int position = ownRow + List->FirstPosition;
    // Uses the list's own format, so that the player's score reads the same in both places.
    if (List->ScoreOf)
        CurrentPlayer->OnCreation(mine, position, List->ScoreOf(mine));
    else
        CurrentPlayer->OnCreation(mine, position);
}

}  // namespace vexa
