#include <algorithm>

#include "protocol/CallWords.h"
#include "protocol/Endpoints.h"
#include "protocol/RecordWords.h"
#include "protocol/ServiceRecords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/calls/PublicRecords.h"

namespace server {

using vexa::CallWords, vexa::Endpoints, vexa::LoginService, vexa::RecordWords;

// The account at an outside service that a call is about. User is empty when the caller can't show the account's token.
struct Identity {
    LoginService Service;
    std::string User;

    explicit Identity(const Call& call)
        : Service(call.Data.Has(CallWords::SocialUser) ? LoginService::Social : LoginService::Device),
          User(call.Data[Service == LoginService::Social ? CallWords::SocialUser : CallWords::DeviceUser].AsString()) {
        if (!call.Kept.ServiceAccounts.Confirms(Service, User, call.Data[CallWords::Token].AsString(), Clock::Now()))
            User.clear();
    }
};

static Json LogIn(const Call& call) {
    const auto request = call.As<vexa::LoginRequestDTO>(ServerErrorType::ACCOUNT);
    return Wire(call.Kept.ServiceAccounts.LogIn(request, call.Address, Clock::Now()));
}

static Json Link(const Call& call) {
    const Identity identity(call);
    return DoneOrDeclined(!identity.User.empty() &&
                          call.Kept.ServiceAccounts.Link(identity.Service, identity.User, call.Player));
}

// Unlinks the account from the player who owns it: the one whom the call names, or else the caller. A player who wants
// to link an account that belongs to another player must call this first.
static Json Unlink(const Call& call) {
    const Identity identity(call);
    const std::string named = call.Data[CallWords::Owner].AsString(), owner = named.empty() ? call.Player : named;
    return DoneOrDeclined(!identity.User.empty() &&
                          call.Kept.ServiceAccounts.Unlink(identity.Service, identity.User, owner));
}

// The player that is linked to the account, as everybody may see him. A device that wants to play on as him also gets
// a new password. The passwords of his other devices stay valid.
static Json GetAccount(const Call& call) {
    const Identity identity(call);
    const std::string player =
        identity.User.empty() ? "" : call.Kept.ServiceAccounts.PlayerOf(identity.Service, identity.User);
    Json record = player.empty() ? Json() : PublicRecord(call.Kept, player, Clock::Now());
    if (record.IsNull()) return Json::Object();
    if (call.Data[CallWords::WantsPassword].AsBool())
        record.Set(RecordWords::Account,
                   Json::Object({{std::string(RecordWords::Password), call.Kept.Players.Keys.AddPassword(player)}}));
    return record;
}

static Json ListAchievements(const Call& call) { return Wire(call.Kept.Achievements.Of(call.Player)); }
static Json Achieve(const Call& call) {
    return DoneOrDeclined(
        call.Kept.Achievements.Report(call.Player, call.As<vexa::AchievementDTO>(ServerErrorType::ACCOUNT)));
}
static Json TellScore(const Call& call) {
    Players& players = call.Kept.Players;
    constexpr std::int64_t NoScore = -1;  // for a call without a score: ReportScore declines it
    const std::int64_t told = call.Data[CallWords::Score].AsInt(NoScore),
                       most = players.MostTrophies(call.Player, Clock::Now());
    // A newcomer with doubtfully many trophies stands in no ranking for a day.
    players.Unranked.CheckNewcomer(call.Player, told, players.ArrivalOf(call.Player), Clock::Now());
    return DoneOrDeclined(call.Kept.Achievements.ReportScore(call.Player, std::min(told, most)));
}
static Json GetScoreBoard(const Call& call) {
    return Wire(call.Kept.Achievements.Board(call.Kept.People, call.Player, Clock::Now()));
}

std::span<const Endpoint> AccountCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::SERVICE_LOGIN, &LogIn},
        {Endpoints::ORVEL_UPDATE_ACCOUNT, &Link},
        {Endpoints::ORVEL_GET_ACCOUNT, &GetAccount},
        {Endpoints::ORVEL_UNLINK, &Unlink},
        {Endpoints::SERVICE_ACHIEVEMENTS, &ListAchievements},
        {Endpoints::SERVICE_ACHIEVE, &Achieve},
        {Endpoints::SERVICE_SCORE, &TellScore},
        {Endpoints::SERVICE_BOARD, &GetScoreBoard},
    };
    return calls;
}

}  // namespace server
