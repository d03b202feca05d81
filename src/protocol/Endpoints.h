#pragma once

#include "engine/base/text/Describe.h"

namespace vexa {

// The path of each call to the game server. LOGIN gives the player's game a token, and the game sends this token with
// every other call. Besides LOGIN, only the calls that are marked "needs no login" are answered without it.
struct Endpoints {
    static constexpr const char* TEST_CONNECTION = "/test";  // needs no login
    // These eight are about the player's accounts outside the game: at a social network, and at his device's service.
    // The prefix ORVEL means nothing.
    static constexpr const char* SERVICE_LOGIN = "/api/service/login";
    static constexpr const char* SERVICE_ACHIEVEMENTS = "/api/service/achievements";
    static constexpr const char* SERVICE_ACHIEVE = "/api/service/achieve";
    static constexpr const char* SERVICE_SCORE = "/api/service/score";
    static constexpr const char* SERVICE_BOARD = "/api/service/board";
    static constexpr const char* ORVEL_UPDATE_ACCOUNT = "/api/account/update_account";
    static constexpr const char* ORVEL_GET_ACCOUNT = "/api/account/get_account";
    static constexpr const char* ORVEL_UNLINK = "/api/account/unlink";
    static constexpr const char* EVENT_GET_EVENTS = "/api/event/get_events";
    static constexpr const char* EVENT_GET = "/api/event/get";
    static constexpr const char* EVENT_JOIN = "/api/event/join";
    static constexpr const char* EVENT_SEND_GHOST = "/api/event/send_ghost";
    static constexpr const char* EVENT_GET_OPPONENTS = "/api/event/get_opponents";
    static constexpr const char* EVENT_GET_LEADERBOARD = "/api/event/get_leaderboard";
    static constexpr const char* EVENT_GHOSTS_WITH_IDS = "/api/event/ghosts_with_ids";
    static constexpr const char* CHAT_GET_CHAT = "/api/teamchat/get_chat";
    static constexpr const char* CHAT_SEND_MESSAGE = "/api/teamchat/send_message";
    static constexpr const char* CHAT_REQUEST_DONATION = "/api/teamchat/request_donation";
    static constexpr const char* CONFIGURATION = "/api/configuration";
    static constexpr const char* DEV_CONFIG = "/dev_config";   // needs no login
    static constexpr const char* GAME_EVENTS = "/v1/events/";  // needs no login; for analytics, not for race events
    static constexpr const char* FRIEND_INVITE = "/api/friend/invite";
    static constexpr const char* HIGHSCORE_POST = "/api/highscore/post_score";
    static constexpr const char* HIGHSCORE_GET = "/api/highscore/get_score";
    static constexpr const char* LEAGUE_LEADERBOARDS = "/api/leaderboard/league_leaderboards";
    static constexpr const char* TRACK_LEADERBOARD = "/api/leaderboard/track_leaderboard";
    static constexpr const char* RIVAL_GET = "/api/leaderboard/rival_get";
    static constexpr const char* TOP_PLAYERS = "/api/leaderboard/top_players";
    static constexpr const char* MAILBOX_CLAIM = "/api/mailbox/claim";
    static constexpr const char* MAILBOX_NEWSFEED = "/api/mailbox/global_get";
    static constexpr const char* MAILBOX_PLAYER_GET = "/api/mailbox/player_get";
    static constexpr const char* LOGIN = "/login";
    static constexpr const char* GET_PLAYER = "/api/player/get_player";
    static constexpr const char* SYNC_PLAYER = "/api/player/sync_player";
    static constexpr const char* GET_AI_OPPONENTS = "/api/player/get_ai_opponents";
    static constexpr const char* PLAYER_CHECK_DUPLICATE = "/api/player/check_duplicate";
    static constexpr const char* PLAYERCARD = "/api/player/playercard";
    static constexpr const char* REPORT_SEND = "/api/report/send";
    static constexpr const char* SOCIAL_ORVEL_LIKED = "/api/social/orvel_fb_liked";
    static constexpr const char* SOCIAL_ADD_FB_FRIENDS = "/api/social/add_fb_friends";
    static constexpr const char* SOCIAL_ADD_FRIENDS = "/api/social/add_friends";
    static constexpr const char* SOCIAL_REMOVE_FRIENDS = "/api/social/remove_friends";
    static constexpr const char* SOCIAL_GET_FRIENDS = "/api/social/get_friends";
    static constexpr const char* STORE_CHECK_RECEIPT = "/api/store/check_receipt";
    static constexpr const char* STORE_RECEIPTS = "/api/store/receipts";
    static constexpr const char* STATS_UPDATE = "/api/stats/update_stats";
    static constexpr const char* TEAM_CHECK_DUPLICATE = "/api/team/check_duplicate";
    static constexpr const char* TEAM_GET_TEAM = "/api/team/get_team";
    static constexpr const char* TEAM_GET_TEAMS = "/api/team/get_teams";
    static constexpr const char* TEAM_GET_MEMBERS = "/api/team/get_members";
    static constexpr const char* TEAM_CREATE = "/api/team/create";
    static constexpr const char* TEAM_DELETE = "/api/team/delete";
    static constexpr const char* TEAM_UPDATE = "/api/team/update_team";
    static constexpr const char* TEAM_KICK = "/api/team/kick";
    static constexpr const char* TEAM_KICK_INACTIVE = "/api/team/kick_inactive";
    static constexpr const char* TEAM_UPDATE_MEMBER = "/api/team/update_member";
    static constexpr const char* TEAM_INVITE = "/api/team/invite";
    static constexpr const char* TEAM_DECLINE = "/api/team/decline";
    static constexpr const char* TEAM_APPLY = "/api/team/apply";
    static constexpr const char* TEAM_JOIN = "/api/team/join";
    static constexpr const char* TEAM_FIND = "/api/team/find";
    static constexpr const char* TEAM_TOP = "/api/team/top";
    static constexpr const char* TEAM_ADD_CHEST_WIN = "/api/team/add_chest_win";
    static constexpr const char* BOARD_GET = "/api/teamcollaboration/get_boards";
    static constexpr const char* BOARD_CLAIM = "/api/teamcollaboration/claim_board";
    static constexpr const char* BOARD_CLAIM_TASK = "/api/teamcollaboration/claim_task";
    static constexpr const char* BOARD_UPDATE_TASK = "/api/teamcollaboration/update_task";
    // These three are about recordings of races that somebody gave up. The server doesn't keep such recordings yet.
    static constexpr const char* UNFINISHED_BY_TIMESTAMP = "/api/unfinished/get_by_timestamp";
    static constexpr const char* UNFINISHED_POST = "/api/unfinished/post";
    static constexpr const char* UNFINISHED_STATS = "/api/unfinished/stats";
};

// The body of every POST.
template <class T>
struct PostDataDTO {
    T Data{};

    static void Describe(auto& type) { type.Field("Data", "D", &PostDataDTO::Data); }
};

}  // namespace vexa
