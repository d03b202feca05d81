#pragma once

#include "backend/ConfigDTO.h"
#include "backend/OrvelHTTPManager.h"
#include "protocol/ChatRecords.h"
#include "protocol/Endpoints.h"
#include "protocol/EventRecords.h"
#include "protocol/HighscoreRecords.h"
#include "protocol/ServiceRecords.h"
#include "protocol/SocialRecords.h"
#include "protocol/StoreRecords.h"
#include "protocol/TeamRecords.h"

namespace vexa {

// Which players or teams a ranking covers: those of the whole world, or those of one country.
enum class SearchTypes { Global, CountryCode };

// Every call that the game server offers. A callback runs on the main thread, when the server has done what the call
// asks. When the server refuses, OrvelHTTPManager tells the player, and the callback doesn't run; AccountAPI is an
// exception. A caller that needs no answer passes an empty callback.
struct ServerAPI : Endpoints {
    template <class T>
    using Callback = std::function<void(const Result<T>&)>;
    using Text = const std::string&;
    using Texts = const std::vector<std::string>&;
    template <class T>
    using List = std::vector<T>;

    // A player may have two accounts outside the game: one at a social service, and one at the device's game service.
    // `facebook` is true for the social service, and false for the game service. To prove that an account is his, the
    // player needs the token that the service gives out.
    //
    // The game can do without these accounts. So when the server refuses a call of AccountAPI, the player isn't told,
    // and the callback runs with empty data. Only LogIn and GetScores fail like the calls outside AccountAPI.
    struct AccountAPI {
        static void LogIn(Callback<LoginTokenDTO> callback, const LoginRequestDTO& request);
        // The data by which UpdateAccount, GetAccount and Unlink tell the server who calls and which account is meant.
        static Json FormatJSON(const LoginTokenDTO& login, bool facebook);
        // Links the player to the account.
        static void UpdateAccount(Callback<ServerMessageDTO> callback, const LoginTokenDTO& login, bool facebook);
        // The linked player, if there is one. With `recover`, also a password with which this device goes on as that
        // player.
        static void GetAccount(Callback<PlayerDTO> callback, const LoginTokenDTO& login, bool facebook, bool recover);
        // Unlinks the account if it belongs to the player `owner`.
        static void Unlink(Callback<ServerMessageDTO> callback, const LoginTokenDTO& login, bool facebook, Text owner);
        static void GetAchievements(Callback<List<AchievementDTO>> callback);
        static void Achieve(Callback<ServerMessageDTO> callback, const AchievementDTO& achievement);
        static void SubmitScore(Callback<ServerMessageDTO> callback, int score);
        static void GetScores(Callback<List<TrophyScoreDTO>> callback);
    };

    struct VexaEventAPI {
        static void GetEvents(Callback<List<EventDTO>> callback);
        static void JoinEvent(Callback<EventDTO> callback, Text eventId);
        // The callback gets the event's leaderboard if `sendLeaderboards` is true, and else an empty list.
        static void SendGhost(Callback<List<GhostDTO>> callback, const GhostDTO& ghost, bool sendLeaderboards);
        static void GetLeaderboard(Callback<List<GhostDTO>> callback, Text poolId);
        static void GetGhostsWithIds(Callback<List<GhostDTO>> callback, Text poolId, Texts ghostIds);

        // Nobody asks for these yet.
        static void GetEventData(Callback<EventDTO> callback);
        static void GetOpponents(Callback<List<GhostDTO>> callback, Text poolId, float myTime);
    };

    struct ChatAPI {
        // The messages after the newest one that the caller holds.
        static void GetChat(Callback<TeamChatDTO> callback, Text teamId, int lastMessageTimeStamp);
        static void SendMessage(Callback<ServerMessageDTO> callback, Text teamId, const ChatMessageDTO& message);
    };

    // Nobody asks for this yet.
    struct ConfigurationAPI {
        static void GetConfigs(Callback<ConfigDTO> callback);
    };

    struct FriendAPI {
        static void SendFriendInvite(Callback<ServerMessageDTO> callback, const FriendDTO& invited);
    };

    // Nobody asks for these yet.
    struct HighscoreAPI {
        static void PostHighscore(Callback<ServerMessageDTO> callback, const HighscoreDTO& highscore);
        static void GetHighscore(Callback<HighscoreDTO> callback, Text trackId);
    };

    struct LeaderboardAPI {
        static void GetRivals(Callback<RivalDTO> callback);
        static void GetTopPlayers(Callback<PlayerWrapperDTO> callback, int limit, int skip, SearchTypes type,
                                  Text countryCode = {});

        // Nobody asks for this yet.
        static void GetTrackLeaderboard(Callback<List<HighscoreDTO>> callback, int playerTrophies, Text trackId,
                                        int limitAmount);
    };

    struct MailboxAPI {
        static void GetMessages(Callback<List<PlayerMailboxMessageDTO>> callback);
        // News for all players, the newest first.
        static void GetNewsFeed(Callback<List<MailboxMessageDTO>> callback);
        // Only removes the message from the mailbox. The rewards in the message are given to the player by the game.
        static void ClaimRewards(Callback<ServerMessageDTO> callback, Text messageId);
    };

    struct PlayerAPI {
        // Logs in with the id and password that this device keeps. Without them, the server makes a new player.
        //
        // A device that has lost its id and password may still know the player's old id from elsewhere, and passes it
        // as `knownAs`. If the server has a record for this id, the answer's AuthenticationData has IsLockedOut set:
        // the record is still there, but can't be opened without the password.
        static void Login(Callback<PlayerDTO> callback, Text knownAs = {});
        // Stores those parts of the record that `player` has. If its id is empty, it gets the current player's id.
        static void SyncPlayer(Callback<PlayerDTO> callback, PlayerDTO& player);

        // Nobody asks for these yet.
        static void LoadPlayer(Callback<PlayerDTO> callback);
        static void GetAIOpponents(Callback<List<PlayerDTO>> callback);
        static void CheckDuplicateName(Callback<PlayerDTO> callback, Text name);
    };

    // Nobody asks for this yet.
    struct PlayercardAPI {
        static void GetPlayercard(Callback<PlayerDTO> callback, Text playerId);
    };

    struct ReportAPI {
        static void SendReport(Callback<ServerMessageDTO> callback, const ReportDTO& report);
    };

    struct SocialAPI {
        static void GetFriends(Callback<FriendsDTO> callback);
        // Accepts the invitations of these players. A player who has sent no invitation is ignored.
        static void AddFriends(Callback<List<PlayerDTO>> callback, Texts ids);
        static void RemoveFriends(Callback<ServerMessageDTO> callback, Texts ids);

        // Nobody asks for these yet.
        static void OrvelFacebookLiked(Callback<ServerMessageDTO> callback);
        static void AddFacebookFriends(Callback<List<PlayerDTO>> callback, Texts fbIds);
    };

    // Nobody asks for this yet.
    struct StatsAPI {
        static void UpdateStats(Callback<ServerMessageDTO> callback, Text stats);
    };

    struct StoreAPI {
        static void CheckReceipt(Callback<CheckedReceiptDTO> callback, Text receipt);
        // All receipts that the player has shown.
        static void GetReceipts(Callback<List<ReceiptDTO>> callback);
    };

    struct TeamAPI {
        static void GetTeam(Callback<TeamDTO> callback, Text teamId);
        static void CreateTeam(Callback<TeamDTO> callback, const TeamDTO& team);
        static void UpdateTeam(Callback<ServerMessageDTO> callback, const TeamDTO& team);
        // `type` is LEAVE when a member goes by himself.
        static void KickMember(Callback<ServerMessageDTO> callback, Text teamId, Text memberId, Text memberName,
                               ChatEventType type);
        static void KickMembers(Callback<ServerMessageDTO> callback, Text teamId, Texts memberIds);
        static void UpdateMember(Callback<List<TeamMemberDTO>> callback, Text teamId, const TeamMemberDTO& member);
        static void InvitePlayer(Callback<ServerMessageDTO> callback, const PlayerTeamInvitationDTO& invitation);
        static void DeclinePlayer(Callback<ServerMessageDTO> callback, Text teamId, Text declinedPlayerId);
        static void RequestMembership(Callback<ServerMessageDTO> callback, Text playerId, Text playerName,
                                      int playerTrophies, Text teamId);
        static void Join(Callback<TeamDTO> callback, Text teamId, Text playerId, Text playerName);
        // Finds teams that fit the filter. First writes the player's trophies into the filter.
        static void Find(Callback<TeamWrapperDTO> callback, TeamSearchFilter& filter);
        static void GetTopTeams(Callback<TeamWrapperDTO> callback, SearchTypes type, int limit, int skip,
                                Text countryCode = {});

        // Nobody asks for these yet.
        static void CheckDuplicateName(Callback<TeamDTO> callback, Text name);
        static void GetTeamMembers(Callback<List<PlayerDTO>> callback, Text teamId);
        static void DeleteTeam(Callback<ServerMessageDTO> callback, Text teamId);
        static void AddChestWin(Callback<ServerMessageDTO> callback, Text teamId, int wins);
    };

    struct TeamCollaborationAPI {
        static void ClaimBoardReward(Callback<ServerMessageDTO> callback, Text teamId, int activeBoardIndex);
        static void ClaimTaskReward(Callback<ServerMessageDTO> callback, Text teamId, Text taskId, int boardIndex);
        static void UpdateTask(Callback<TeamCollaborationDTO> callback, const TeamBoardTaskUpdateWrapper& data);

        // Nobody asks for this yet.
        static void GetTeamBoards(Callback<TeamCollaborationDTO> callback, Text teamId);
    };

    // Recorded drives by which tracks and rivals are to be tuned. In spite of the name, these are finished drives. So
    // far the game sends none, and the server keeps none.
    struct UnfinishedGhostAPI {
        static void GetStats(Callback<List<UnfinishedGhosStatisticsDTO>> callback, Texts trackIds, int startTimeStamp,
                             int endTimeStamp);

        // Nobody asks for these yet.
        static void GetUnfinishedGhostsForTrackWithinTimeRange(Callback<List<UnfinishedGhostDTO>> callback,
                                                               Text trackId, int limit, int skipAmount, int raceType,
                                                               int startTime, int endTime, int testGroup);
        // These two differ only in the race type that they write into the ghost.
        static void PostUnfinishedGhost(Callback<ServerMessageDTO> callback, UnfinishedGhostDTO& ghost);
        static void PostABGhost(Callback<ServerMessageDTO> callback, UnfinishedGhostDTO& ghost);
    };
};

}  // namespace vexa
