#include "backend/ServerAPI.h"

#include "backend/ContentVersionConstants.h"
#include "backend/Logins.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/EnvironmentSettings.h"
#include "protocol/CallWords.h"
#include "protocol/LoginWords.h"

namespace vexa {

// The server ignores `Caller`: it knows from the login who calls. It also ignores the fields whose names stand in
// quotes in this file. Calls that can do without them, like GetTopPlayers, work. Those that can't, like the check of a
// team's name, aren't carried out yet.

// The id of the player who calls.
static std::string Me() {
    std::string id = Ask<SignedInPlayer>().Id();
    return id.empty() ? OrvelHTTPManager::PlayerId() : id;
}

static Json Array(const std::vector<std::string>& texts) { return Json::Array({texts.begin(), texts.end()}); }

static Json TextOrNull(const std::string& text) { return text.empty() ? Json() : Json(text); }

template <class TRequest, class TResponse>
static void Post(const char* path, const TRequest& item, ServerAPI::Callback<TResponse>& callback) {
    if (OrvelHTTPManager* client = OrvelHTTPManager::Instance())
        client->Post<TRequest, TResponse>(path, item, std::move(callback));
}

template <class TResponse>
static void Post(const char* path, Json::Members tree, ServerAPI::Callback<TResponse>& callback) {
    Post(path, Json::Object(std::move(tree)), callback);
}

template <class TResponse>
static void Get(const char* path, ServerAPI::Callback<TResponse>& callback) {
    if (OrvelHTTPManager* client = OrvelHTTPManager::Instance()) client->Get<TResponse>(path, std::move(callback));
}

void ServerAPI::AccountAPI::LogIn(Callback<LoginTokenDTO> callback, const LoginRequestDTO& request) {
    Post(SERVICE_LOGIN, request, callback);
}
Json ServerAPI::AccountAPI::FormatJSON(const LoginTokenDTO& login, bool facebook) {
    return Json::Object({{CallWords::Caller, Me()},
                         {facebook ? CallWords::SocialUser : CallWords::DeviceUser, login.UserId},
                         {CallWords::Token, login.Token}});
}
void ServerAPI::AccountAPI::UpdateAccount(Callback<ServerMessageDTO> callback, const LoginTokenDTO& login,
                                          bool facebook) {
    Post(ORVEL_UPDATE_ACCOUNT, FormatJSON(login, facebook), callback);
}
void ServerAPI::AccountAPI::GetAccount(Callback<PlayerDTO> callback, const LoginTokenDTO& login, bool facebook,
                                       bool recover) {
    Json asked = FormatJSON(login, facebook);
    asked.Set(CallWords::WantsPassword, recover);
    Post(ORVEL_GET_ACCOUNT, asked, callback);
}
void ServerAPI::AccountAPI::Unlink(Callback<ServerMessageDTO> callback, const LoginTokenDTO& login, bool facebook,
                                   Text owner) {
    Json asked = FormatJSON(login, facebook);
    asked.Set(CallWords::Owner, owner);
    Post(ORVEL_UNLINK, asked, callback);
}
void ServerAPI::AccountAPI::GetAchievements(Callback<List<AchievementDTO>> callback) {
    Post(SERVICE_ACHIEVEMENTS, Json::Members(), callback);
}
void ServerAPI::AccountAPI::Achieve(Callback<ServerMessageDTO> callback, const AchievementDTO& achievement) {
    Post(SERVICE_ACHIEVE, achievement, callback);
}
void ServerAPI::AccountAPI::SubmitScore(Callback<ServerMessageDTO> callback, int score) {
    Post(SERVICE_SCORE, {{CallWords::Score, score}}, callback);
}
void ServerAPI::AccountAPI::GetScores(Callback<List<TrophyScoreDTO>> callback) {
    Post(SERVICE_BOARD, Json::Members(), callback);
}

void ServerAPI::VexaEventAPI::GetEvents(Callback<List<EventDTO>> callback) {
    Post(EVENT_GET_EVENTS, {{CallWords::Caller, Me()}}, callback);
}
void ServerAPI::VexaEventAPI::GetEventData(Callback<EventDTO> callback) { Get(EVENT_GET, callback); }
void ServerAPI::VexaEventAPI::JoinEvent(Callback<EventDTO> callback, Text eventId) {
    Post(EVENT_JOIN, {{CallWords::Caller, Me()}, {"PR", Ask<SignedInPlayer>().Rank()}, {CallWords::Event, eventId}},
         callback);
}
void ServerAPI::VexaEventAPI::SendGhost(Callback<List<GhostDTO>> callback, const GhostDTO& ghost,
                                        bool sendLeaderboards) {
    Post(EVENT_SEND_GHOST, GhostWrapperDTO{ghost, sendLeaderboards}, callback);
}
void ServerAPI::VexaEventAPI::GetOpponents(Callback<List<GhostDTO>> callback, Text poolId, float myTime) {
    Post(EVENT_GET_OPPONENTS,
         {{CallWords::Caller, Me()}, {CallWords::Pool, poolId}, {"T", static_cast<double>(myTime)}}, callback);
}
void ServerAPI::VexaEventAPI::GetLeaderboard(Callback<List<GhostDTO>> callback, Text poolId) {
    Post(EVENT_GET_LEADERBOARD, {{CallWords::Caller, Me()}, {CallWords::Pool, poolId}}, callback);
}
void ServerAPI::VexaEventAPI::GetGhostsWithIds(Callback<List<GhostDTO>> callback, Text poolId, Texts ghostIds) {
    Post(EVENT_GHOSTS_WITH_IDS, {{CallWords::Ghosts, Array(ghostIds)}, {CallWords::Pool, poolId}}, callback);
}

void ServerAPI::ChatAPI::GetChat(Callback<TeamChatDTO> callback, Text teamId, int lastMessageTimeStamp) {
    Post(CHAT_GET_CHAT, {{CallWords::Team, teamId}, {CallWords::LastHeard, lastMessageTimeStamp}}, callback);
}
void ServerAPI::ChatAPI::SendMessage(Callback<ServerMessageDTO> callback, Text teamId, const ChatMessageDTO& message) {
    Post(CHAT_SEND_MESSAGE, ChatMessageToSend<ChatMessageDTO>{Me(), teamId, message}, callback);
}

void ServerAPI::ConfigurationAPI::GetConfigs(Callback<ConfigDTO> callback) { Get(CONFIGURATION, callback); }

void ServerAPI::FriendAPI::SendFriendInvite(Callback<ServerMessageDTO> callback, const FriendDTO& invited) {
    Post(FRIEND_INVITE, invited, callback);
}

void ServerAPI::HighscoreAPI::PostHighscore(Callback<ServerMessageDTO> callback, const HighscoreDTO& highscore) {
    Post(HIGHSCORE_POST, highscore, callback);
}
void ServerAPI::HighscoreAPI::GetHighscore(Callback<HighscoreDTO> callback, Text trackId) {
    HighscoreDTO wanted;
    wanted._id = trackId;  // this call names the track here, and leaves TrackId empty
    Post(HIGHSCORE_GET, wanted, callback);
}

void ServerAPI::LeaderboardAPI::GetTrackLeaderboard(Callback<List<HighscoreDTO>> callback, int playerTrophies,
                                                    Text trackId, int limitAmount) {
    Post(TRACK_LEADERBOARD, {{"LA", limitAmount}, {"TI", trackId}, {"PT", playerTrophies}}, callback);
}
void ServerAPI::LeaderboardAPI::GetRivals(Callback<RivalDTO> callback) {
    Post(RIVAL_GET, {{CallWords::Caller, Me()}}, callback);
}
void ServerAPI::LeaderboardAPI::GetTopPlayers(Callback<PlayerWrapperDTO> callback, int limit, int skip,
                                              SearchTypes type, Text countryCode) {
    Post(TOP_PLAYERS,
         {{CallWords::Limit, limit},
          {CallWords::Skip, skip},
          {"T", static_cast<int>(type)},
          {CallWords::Country, TextOrNull(countryCode)}},
         callback);
}

void ServerAPI::MailboxAPI::GetMessages(Callback<List<PlayerMailboxMessageDTO>> callback) {
    Post(MAILBOX_PLAYER_GET, {{CallWords::Caller, Me()}}, callback);
}

void ServerAPI::MailboxAPI::GetNewsFeed(Callback<List<MailboxMessageDTO>> callback) {
    Post(MAILBOX_NEWSFEED, Json::Members(), callback);
}

void ServerAPI::MailboxAPI::ClaimRewards(Callback<ServerMessageDTO> callback, Text messageId) {
    Post(MAILBOX_CLAIM, {{CallWords::Caller, Me()}, {CallWords::Message, messageId}}, callback);
}

// `knownAs` is the player's old id, for a device that has lost his login.
void ServerAPI::PlayerAPI::Login(Callback<PlayerDTO> callback, Text knownAs) {
    const Logins::Login login = Logins::Here();
    // `Here` returns a login of this server, or an old one that names no server.
    const bool isOfThisServer = login.IsOfKnownServer();
    constexpr bool BeginsAnew = true;  // with a wrong password, the player gets a new record
    Post(LOGIN,
         {{LoginWords::PlayerId, TextOrNull(login.Id.empty() ? knownAs : login.Id)},
          {LoginWords::Password, TextOrNull(login.Password)},
          {LoginWords::IsOfThisServer, isOfThisServer},
          {LoginWords::BeginsAnew, BeginsAnew},
          {LoginWords::GamePassword, EnvironmentSettings::Active().GameServerLoginPassword}},
         callback);
}
void ServerAPI::PlayerAPI::LoadPlayer(Callback<PlayerDTO> callback) {
    PlayerDTO player;
    player.Id = Me();
    Post(GET_PLAYER, player, callback);
}
void ServerAPI::PlayerAPI::SyncPlayer(Callback<PlayerDTO> callback, PlayerDTO& player) {
    player.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
    if (player.Id.empty()) player.Id = Me();
    Post(SYNC_PLAYER, player, callback);
}
void ServerAPI::PlayerAPI::GetAIOpponents(Callback<List<PlayerDTO>> callback) {
    Post(GET_AI_OPPONENTS, {{CallWords::Caller, Me()}}, callback);
}
void ServerAPI::PlayerAPI::CheckDuplicateName(Callback<PlayerDTO> callback, Text name) {
    Post(PLAYER_CHECK_DUPLICATE, {{CallWords::Name, name}}, callback);
}

void ServerAPI::PlayercardAPI::GetPlayercard(Callback<PlayerDTO> callback, Text playerId) {
    Post(PLAYERCARD, {{CallWords::Id, playerId}}, callback);
}

void ServerAPI::ReportAPI::SendReport(Callback<ServerMessageDTO> callback, const ReportDTO& report) {
    Post(REPORT_SEND, report, callback);
}

void ServerAPI::SocialAPI::OrvelFacebookLiked(Callback<ServerMessageDTO> callback) {
    Post(SOCIAL_ORVEL_LIKED, {{CallWords::Caller, Me()}}, callback);
}
void ServerAPI::SocialAPI::AddFacebookFriends(Callback<List<PlayerDTO>> callback, Texts fbIds) {
    Post(SOCIAL_ADD_FB_FRIENDS, {{"FI", Array(fbIds)}, {CallWords::Caller, Me()}}, callback);
}
void ServerAPI::SocialAPI::GetFriends(Callback<FriendsDTO> callback) {
    Post(SOCIAL_GET_FRIENDS, {{CallWords::Caller, Me()}}, callback);
}
void ServerAPI::SocialAPI::AddFriends(Callback<List<PlayerDTO>> callback, Texts ids) {
    Post(SOCIAL_ADD_FRIENDS, {{CallWords::Friends, Array(ids)}, {CallWords::Caller, Me()}}, callback);
}
void ServerAPI::SocialAPI::RemoveFriends(Callback<ServerMessageDTO> callback, Texts ids) {
    Post(SOCIAL_REMOVE_FRIENDS, {{CallWords::Friends, Array(ids)}, {CallWords::Caller, Me()}}, callback);
}

void ServerAPI::StatsAPI::UpdateStats(Callback<ServerMessageDTO> callback, Text stats) {
    Post(STATS_UPDATE, {{CallWords::Caller, Me()}, {"PS", stats}}, callback);
}

void ServerAPI::StoreAPI::CheckReceipt(Callback<CheckedReceiptDTO> callback, Text receipt) {
    Post(STORE_CHECK_RECEIPT, ReceiptDTO{receipt}, callback);
}
void ServerAPI::StoreAPI::GetReceipts(Callback<List<ReceiptDTO>> callback) {
    Post(STORE_RECEIPTS, Json::Members(), callback);
}

void ServerAPI::TeamAPI::CheckDuplicateName(Callback<TeamDTO> callback, Text name) {
    Post(TEAM_CHECK_DUPLICATE, {{"TN", name}}, callback);
}
void ServerAPI::TeamAPI::GetTeam(Callback<TeamDTO> callback, Text teamId) {
    Post(TEAM_GET_TEAM, {{CallWords::Id, teamId}}, callback);
}
void ServerAPI::TeamAPI::GetTeamMembers(Callback<List<PlayerDTO>> callback, Text teamId) {
    Post(TEAM_GET_MEMBERS, {{CallWords::Team, teamId}}, callback);
}
void ServerAPI::TeamAPI::CreateTeam(Callback<TeamDTO> callback, const TeamDTO& team) {
    Post(TEAM_CREATE, TeamSendData<TeamDTO>{.Data = team}, callback);
}
void ServerAPI::TeamAPI::DeleteTeam(Callback<ServerMessageDTO> callback, Text teamId) {
    Post(TEAM_DELETE, {{CallWords::Team, teamId}}, callback);
}
void ServerAPI::TeamAPI::UpdateTeam(Callback<ServerMessageDTO> callback, const TeamDTO& team) {
    Post(TEAM_UPDATE, team, callback);
}
void ServerAPI::TeamAPI::KickMember(Callback<ServerMessageDTO> callback, Text teamId, Text memberId, Text memberName,
                                    ChatEventType type) {
    Post(TEAM_KICK,
         {{CallWords::Id, teamId}, {CallWords::Member, memberId}, {"MN", memberName}, {"T", static_cast<int>(type)}},
         callback);
}
void ServerAPI::TeamAPI::KickMembers(Callback<ServerMessageDTO> callback, Text teamId, Texts memberIds) {
    Post(TEAM_KICK_INACTIVE, {{CallWords::Team, teamId}, {CallWords::Members, Array(memberIds)}}, callback);
}
void ServerAPI::TeamAPI::UpdateMember(Callback<List<TeamMemberDTO>> callback, Text teamId,
                                      const TeamMemberDTO& member) {
    Post(TEAM_UPDATE_MEMBER, TeamSendData<TeamMemberDTO>{.TeamId = teamId, .Data = member}, callback);
}
void ServerAPI::TeamAPI::InvitePlayer(Callback<ServerMessageDTO> callback, const PlayerTeamInvitationDTO& invitation) {
    Post(TEAM_INVITE, invitation, callback);
}
void ServerAPI::TeamAPI::DeclinePlayer(Callback<ServerMessageDTO> callback, Text teamId, Text declinedPlayerId) {
    Post(TEAM_DECLINE, {{CallWords::Id, teamId}, {CallWords::Member, declinedPlayerId}}, callback);
}
void ServerAPI::TeamAPI::RequestMembership(Callback<ServerMessageDTO> callback, Text playerId, Text playerName,
                                           int playerTrophies, Text teamId) {
    Post(TEAM_APPLY, {{"PI", playerId}, {"N", playerName}, {"T", playerTrophies}, {CallWords::Team, teamId}}, callback);
}
void ServerAPI::TeamAPI::Join(Callback<TeamDTO> callback, Text teamId, Text playerId, Text playerName) {
    Post(TEAM_JOIN, {{CallWords::Id, teamId}, {CallWords::Member, playerId}, {"MN", playerName}}, callback);
}
void ServerAPI::TeamAPI::Find(Callback<TeamWrapperDTO> callback, TeamSearchFilter& filter) {
    filter.PlayerTrophies = Ask<SignedInPlayer>().CareerTrophies();
    Post(TEAM_FIND, filter, callback);
}
void ServerAPI::TeamAPI::GetTopTeams(Callback<TeamWrapperDTO> callback, SearchTypes type, int limit, int skip,
                                     Text countryCode) {
    Post(TEAM_TOP,
         {{"T", static_cast<int>(type)},
          {CallWords::Limit, limit},
          {CallWords::Skip, skip},
          {CallWords::Country, TextOrNull(countryCode)}},
         callback);
}
void ServerAPI::TeamAPI::AddChestWin(Callback<ServerMessageDTO> callback, Text teamId, int wins) {
    Post(TEAM_ADD_CHEST_WIN, {{CallWords::Id, teamId}, {"W", wins}}, callback);
}

void ServerAPI::TeamCollaborationAPI::GetTeamBoards(Callback<TeamCollaborationDTO> callback, Text teamId) {
    Post(BOARD_GET, {{CallWords::Team, teamId}}, callback);
}
void ServerAPI::TeamCollaborationAPI::ClaimBoardReward(Callback<ServerMessageDTO> callback, Text teamId,
                                                       int activeBoardIndex) {
    Post(BOARD_CLAIM, {{CallWords::Team, teamId}, {CallWords::Caller, Me()}, {CallWords::Board, activeBoardIndex}},
         callback);
}
void ServerAPI::TeamCollaborationAPI::ClaimTaskReward(Callback<ServerMessageDTO> callback, Text teamId, Text taskId,
                                                      int boardIndex) {
    Post(BOARD_CLAIM_TASK,
         {{CallWords::Team, teamId},
          {CallWords::Caller, Me()},
          {CallWords::Task, taskId},
          {CallWords::Board, boardIndex}},
         callback);
}
void ServerAPI::TeamCollaborationAPI::UpdateTask(Callback<TeamCollaborationDTO> callback,
                                                 const TeamBoardTaskUpdateWrapper& data) {
    Post(BOARD_UPDATE_TASK, data, callback);
}

void ServerAPI::UnfinishedGhostAPI::GetUnfinishedGhostsForTrackWithinTimeRange(
    Callback<List<UnfinishedGhostDTO>> callback, Text trackId, int limit, int skipAmount, int raceType, int startTime,
    int endTime, int testGroup) {
    Post(UNFINISHED_BY_TIMESTAMP,
         {{"trackId", trackId},
          {"limit", limit},
          {"skip", skipAmount},
          {"type", raceType},
          {"endTimeStamp", endTime},
          {"startTimeStamp", startTime},
          {"testGroup", testGroup}},
         callback);
}
void ServerAPI::UnfinishedGhostAPI::PostUnfinishedGhost(Callback<ServerMessageDTO> callback,
                                                        UnfinishedGhostDTO& ghost) {
    ghost.RaceType = RaceType::Unfinished;
    Post(UNFINISHED_POST, ghost, callback);
}
void ServerAPI::UnfinishedGhostAPI::PostABGhost(Callback<ServerMessageDTO> callback, UnfinishedGhostDTO& ghost) {
    ghost.RaceType = RaceType::AB;
    Post(UNFINISHED_POST, ghost, callback);
}
void ServerAPI::UnfinishedGhostAPI::GetStats(Callback<List<UnfinishedGhosStatisticsDTO>> callback, Texts trackIds,
                                             int startTimeStamp, int endTimeStamp) {
    Post(UNFINISHED_STATS,
         {{"trackIds", Array(trackIds)}, {"endTimeStamp", endTimeStamp}, {"startTimeStamp", startTimeStamp}}, callback);
}

}  // namespace vexa
