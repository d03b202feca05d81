#include "social/rankings/StateRankings.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "engine/base/Localization.h"
#include "social/list/UITeamLeaderboardItem.h"
#include "social/rankings/LeaderboardController.h"

namespace vexa {

static const RegisterComponent<StateRankings> registered("StateRankings");

static constexpr int ShownTeams = 10, ShownPlayers = 20;
static constexpr float OwnRowGap = 12;

// The number of a filter is the number of its type times the number of its region.
static RankingFilter FilterOf(RankingMainType type, Region region) {
    return static_cast<RankingFilter>(static_cast<int>(type) * static_cast<int>(region));
}
static bool IsOfTeams(RankingFilter filter) {
    return filter == RankingFilter::TeamsGlobal || filter == RankingFilter::TeamsLocal;
}
static bool IsLocal(RankingFilter filter) {
    return filter == RankingFilter::TeamsLocal || filter == RankingFilter::PlayersLocal;
}

void StateRankings::OnCreated() {
    StateWithView::OnCreated();
    for (const Ref<ToggleGroup>& group : {Kinds, Regions}) group->Changed.Add([this](Toggle*) { ShowChosen(); });
}

void StateRankings::OnStateActivated() {
    StateWithView::OnStateActivated();
    inspUserLeaderboardItem->Owner().SetActive(false);
    FetchOwnTeam();
    _filter = RankingFilter::None;
    Kinds->Select("Players");
    Regions->Select("Global");
    Regions->Owner().SetActive(!PlayerData::Self->Profile.CountryCode.empty());
    ShowChosen();  // the toggles call this only when they change, and perhaps neither has changed
}

void StateRankings::EndState() {
    StateWithView::EndState();
    ++_request;  // a list that is still on its way is ignored
    inspLeaderboardList->SetItems(UIListScroller::Items());
    // The global lists are fetched anew the next time. Those of the player's country change less, and stay until the
    // menu is left for a race.
    _cache.erase(RankingFilter::TeamsGlobal);
    _cache.erase(RankingFilter::PlayersGlobal);
}

void StateRankings::ShowChosen() {
    if (State != StateActive) return;
    const std::string kind = Kinds->Current() ? Kinds->Current()->Id : "";
    const bool isLocal = Regions->Current() && Regions->Current()->Id == "Local";
    const bool isEverybody = kind == "Everybody";  // the ranking of all players, opened at the player's own place
    Everybody->SetGlobal(!isLocal);
    BestView->SetActive(!isEverybody);
    EverybodyView->SetActive(isEverybody);
    if (!isEverybody)
        SwitchFilters(kind == "Teams" ? RankingMainType::Teams : RankingMainType::Players,
                      isLocal ? Region::Local : Region::Global);
}

void StateRankings::SwitchFilters(RankingMainType type, Region region) {
    const RankingFilter wanted = FilterOf(type, region);
    if (wanted == _filter) return;
    ++_request;
    _filter = wanted;
    inspUserLeaderboardItem->Owner().SetActive(false);
    if (const auto known = _cache.find(wanted); known != _cache.end()) return ShowList(known->second);
    inspLeaderboardList->SetItems(UIListScroller::Items());
    Notice->Value = Localization::Translate("Menu/Rankings/Loading");
    FetchRankings(wanted);
}

// Makes a row of the type `Row` from each record.
template <class Row>
static UIListScroller::Items MakeRows(const auto& records) {
    UIListScroller::Items rows;
    for (const auto& record : records) rows.push_back(std::make_shared<Row>(record));
    return rows;
}

void StateRankings::FetchRankings(RankingFilter filter) {
    const SearchTypes search = IsLocal(filter) ? SearchTypes::CountryCode : SearchTypes::Global;
    const std::string country = IsLocal(filter) ? PlayerData::Self->Profile.CountryCode : "";
    const Ref<StateRankings> self = this;
    const int request = _request;
    constexpr int skipped = 0;  // the list begins with the best
    if (IsOfTeams(filter)) {
        const auto onTeams = [self, request, filter](const auto& result) {
            if (self) self->OnFetched(request, filter, MakeRows<TeamData>(result.Data.Teams));
        };
        ServerAPI::TeamAPI::GetTopTeams(onTeams, search, ShownTeams, skipped, country);
    } else {
        const auto onPlayers = [self, request, filter](const auto& result) {
            if (self) self->OnFetched(request, filter, MakeRows<PlayerItemData>(result.Data.Players));
        };
        ServerAPI::LeaderboardAPI::GetTopPlayers(onPlayers, ShownPlayers, skipped, search, country);
    }
}

void StateRankings::OnFetched(int request, RankingFilter filter, UIListScroller::Items items) {
    if (request != _request) return;
    ShowList(_cache[filter] = std::move(items));
}

void StateRankings::ShowList(const UIListScroller::Items& items) {
    Notice->Value = items.empty() ? Localization::Translate("Menu/Rankings/Nobody") : "";
    inspLeaderboardList->SetItems(items);
    ShowOwnRow();
}

void StateRankings::ShowOwnRow() {
    const PlayerData& player = *PlayerData::Self;
    const bool isOfTeams = IsOfTeams(_filter);
    const std::string& own = isOfTeams ? player.TeamInfo.TeamId : player.Profile.Id;
    const bool isListed =
        std::ranges::any_of(inspLeaderboardList->Data(), [&](const auto& row) { return row->Id == own; });
    const bool isShown = !isListed && (!isOfTeams || _myTeam);
    inspUserLeaderboardItem->Owner().SetActive(isShown);
    // The list fills its parent, but ends above the own row.
    Rect& list = *inspLeaderboardList->Owner().Get<Rect>();
    const float room = isShown ? inspUserLeaderboardItem->Owner().Get<Rect>()->Height() + OwnRowGap : 0;
    list.Size = {0, -room};
    list.Position = {0, room / 2};
    if (!isShown) return;
    constexpr int unknownPosition = 0;
    constexpr bool showDescription = true;
    if (isOfTeams)
        inspUserLeaderboardItem->OnCreation(*_myTeam, unknownPosition, showDescription);
    else {
        inspUserLeaderboardItem->OnCreation(PlayerItemData(player), unknownPosition);
        FetchOwnPlace();
    }
}

// Asks the second backend, which alone knows the player's place.
void StateRankings::FetchOwnPlace() {
    Backend* backend = Backend::Instance();
    if (!backend || !backend->HasLoggedIn) return;
    constexpr int start = 0, count = 1;  // only the player's own row
    backend->ListRanksAtMe(IsLocal(_filter) ? backend->Me.CountryCode : "", start, count,
                           [self = Ref<StateRankings>(this), filter = _filter](const Backend::HttpRequest& answer) {
                               const auto page = Backend::Read<LeaderboardResponse>(answer);
                               if (!self || self->_filter != filter || !page || page->Scores.size() != 1) return;
                               if (page->Scores.front().User.Id == Backend::Instance()->Me.Id)
                                   self->inspUserLeaderboardItem->OnCreation(PlayerItemData(*PlayerData::Self),
                                                                             page->Start + 1);
                           });
}

void StateRankings::FetchOwnTeam() {
    _myTeam.reset();
    const std::string& team = PlayerData::Self->TeamInfo.TeamId;
    if (team.empty()) return;
    ServerAPI::TeamAPI::GetTeam(
        [self = Ref<StateRankings>(this)](const auto& result) {
            if (!self || result.Data._id.empty()) return;
            self->_myTeam = TeamData(result.Data);
            // The list of teams may have been shown before this answer came, and so without the row of the player's
            // team.
            const bool isTeamListShown = IsOfTeams(self->_filter) && self->_cache.contains(self->_filter);
            if (isTeamListShown) self->ShowOwnRow();
        },
        team);
}

}  // namespace vexa
