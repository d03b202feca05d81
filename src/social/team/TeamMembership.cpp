#include "social/team/TeamMembership.h"

#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "social/board/TeamBoardManager.h"
#include "social/list/TeamRules.h"
#include "social/team/FoundingFee.h"
#include "social/team/TeamInformationUpdateEvent.h"
#include "social/team/TeamUpdateFee.h"

namespace vexa {

static std::shared_ptr<TeamData> current;

static void TellName(const std::string& name) {
    UIUpdateManager::Instance().UpdateEvents().QueueEvent(TeamInformationUpdateEvent(name));
}

static void Take(const TeamDTO& record) {
    current = std::make_shared<TeamData>(record);
    TeamBoardManager::Instance().Initialize(StatsManager::Instance(), current);
}

static void KeepLink(const TeamDTO& record) {
    PlayerTeamInformation& link = PlayerData::Self->TeamInfo;
    if (link.TeamId == record._id && link.TeamName == record.TeamName) return;
    link.TeamId = record._id;
    link.TeamName = record.TeamName;
    ServicesController::PlayerDataService().UpdatePlayerTeamInformation(PlayerData::Self);
    TellName(record.TeamName);
}

bool TeamMembership::HasTeam() { return PlayerData::Self && !PlayerData::Self->TeamInfo.TeamId.empty(); }

const std::shared_ptr<TeamData>& TeamMembership::Current() {
    // Another player may have signed in.
    if (current && (!HasTeam() || current->Id != PlayerData::Self->TeamInfo.TeamId)) current.reset();
    return current;
}

bool TeamMembership::Renew(const TeamDTO& record) {
    if (record._id.empty() || !IsMember(TeamData(record), PlayerData::Self->Profile.Id)) {
        Leave(!record._id.empty());
        return false;
    }
    if (FoundingFee::IsDue(record._id)) {  // the answer to its founding never came
        Join(record);
        return true;
    }
    TeamUpdateFee::Take(record);  // the answer to the leader's change may never have come
    Take(record);
    KeepLink(record);
    return true;
}

void TeamMembership::Join(const TeamDTO& record) {
    StatsManager& stats = StatsManager::Instance();
    stats.Count(StatIds::TEAM_JOINED);
    stats.Complete(StatIds::DAILY_OBJECTIVE_TEAM_MEMBERSHIP);
    if (FoundingFee::Take(record._id)) stats.Count(StatIds::TEAM_CREATED);
    KeepLink(record);
    Take(record);
}

void TeamMembership::Leave(bool kicked) {
    PlayerData::Self->TeamInfo.TeamId.clear();
    PlayerData::Self->TeamInfo.TeamName.clear();
    current.reset();
    CumulativeStat left(StatIds::TEAM_LEFT, 1, kicked ? "True" : "False");
    StatsManager::Instance().UpdateStat(left);
    ServicesController::PlayerDataService().ClearPlayerTeamInformation(PlayerData::Self);
    TeamBoardManager::Instance().Forget();
    TellName("");
}

}  // namespace vexa
