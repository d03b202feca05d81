#include "services/accounts/AccountLink.h"

#include <utility>

#include "backend/Logins.h"
#include "backend/ServerAPI.h"
#include "core/flow/MainController.h"
#include "core/popups/PopupConfirmation.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/OrvelGameService.h"
#include "services/accounts/PopupAccountRecovery.h"

// A login is an account outside the game. The server knows to which garage it leads; a garage is all that a player has.
// After each login FollowLogin asks the server for that garage:
// - There is none yet: from now on the login leads to the garage that is played.
// - It is the one that is played: nothing is left to do.
// - It is another one: the player chooses between the two. Either the game restarts in the other garage, or from now
//   on the login leads to the garage that is played.
//
// The player logs in himself, by a button. When the game starts again later, it renews his login without asking him.
namespace vexa {

bool AccountLink::IsConnected() const {
    return !_player.empty() && PlayerData::Self && _player == PlayerData::Self->Profile.Id;
}

void AccountLink::LogIn(Done done) {
    if (IsConnected()) return done(LoginResult::LoggedIn);
    _provider->LogIn([this, done = std::move(done)](LoginResult result) {
        if (result != LoginResult::LoggedIn) return done(result);
        FollowLogin(done, /*isRenewed=*/false);
    });
}

// The choice between two garages, while it waits for the menu to open.
static std::function<void()> waitingQuestion;

void AccountLink::AskInMenu() {
    if (!waitingQuestion || World::Instance().SceneName() != Gval::MenuSceneName) return;
    const auto ask = std::exchange(waitingQuestion, {});
    ask();
}

void AccountLink::Renew(Done done) {
    _player.clear();
    waitingQuestion = {};  // it may be about the garage that was played before
    constexpr bool IsRenewed = true;
    if (_provider->IsLoggedIn()) FollowLogin(std::move(done), IsRenewed);
}

void AccountLink::LogOut() {
    ++_steps;  // an answer that is still on its way doesn't count any more
    _player.clear();
    _provider->LogOut();
}

void AccountLink::KeepLogin(const std::string& player) {
    _player = player;
    _provider->Remember();
}

// Gives the server's answer to `act`, unless a later step has begun meanwhile. When the server refuses, the answer is
// empty.
template <class T>
std::function<void(const Result<T>&)> AccountLink::IfLatest(std::function<void(const T&)> act) {
    const int step = ++_steps;
    return [this, act = std::move(act), step](const Result<T>& result) {
        if (step == _steps) act(result.Data);
    };
}

void AccountLink::FollowLogin(Done done, bool isRenewed) {
    const auto answered = IfLatest<PlayerDTO>([this, done = std::move(done), isRenewed](const PlayerDTO& found) {
        if (found.Id.empty()) return LinkToThisGarage(done);
        if (found.Id != PlayerData::Self->Profile.Id) return OfferOtherGarage(found, done, isRenewed);
        KeepLogin(found.Id);
        done(LoginResult::LoggedIn);
    });
    ServerAPI::AccountAPI::GetAccount(answered, _provider->Token(), IsSocial(), /*withPassword=*/false);
}

void AccountLink::OfferOtherGarage(const PlayerDTO& found, const Done& done, bool isRenewed) {
    const int trophiesThere = found.Progression ? found.Progression->CareerTrophies : 0;
    const int trophiesHere = PlayerData::Self->Progression.CareerTrophies;
    // When the game has renewed the login by itself, nobody waits for `done`, and the player is disturbed only for a
    // better garage.
    if (isRenewed && trophiesThere <= trophiesHere) return;
    // A player who has just logged in himself expects the question, and is asked at once. That holds in a race, too, as
    // long as the dialog is open in which he has logged in. If he has closed it, he drives and mustn't be disturbed.
    const PopUpManager* popups = PopUpManager::Instance();
    const bool isDialogOpen = popups && popups->PopupsActive;
    const bool isDriving = MainController::IsRacing() && !isDialogOpen;
    const bool expectsQuestion = !isRenewed && !isDriving;
    if (expectsQuestion) return AskWhich(found, done);
    // Otherwise the question waits for the menu. If the menu is open already, AskInMenu asks at once.
    waitingQuestion = [this, found, done] { AskWhich(found, done); };
    AskInMenu();
}

void AccountLink::LinkToThisGarage(const Done& done) {
    const auto answered = IfLatest<ServerMessageDTO>([this, done](const ServerMessageDTO& answer) {
        if (answer.IsDone()) KeepLogin(PlayerData::Self->Profile.Id);
        done(answer.IsDone() ? LoginResult::LoggedIn : LoginResult::Failed);
    });
    ServerAPI::AccountAPI::UpdateAccount(answered, _provider->Token(), IsSocial());
}

// A garage's owner and his trophies, as a question names them.
static std::string GarageLabel(const std::string& name, int trophies) {
    return (name.empty() ? Localization::Translate("Menu/New Driver") : Text::EscapeLine(name)) + "  " +
           ToTrophiesFormat(trophies);
}
static std::string GarageLabel(const PlayerDTO& player) {
    return GarageLabel(player.Profile ? player.Profile->Name : "",
                       player.Progression ? player.Progression->CareerTrophies : 0);
}

void AccountLink::AskWhich(const PlayerDTO& found, const Done& done) {
    const auto content = std::make_shared<PopupAccountRecoveryContent>();
    content->Login = Localization::Translate(IsSocial() ? "Services/Social" : "Services/Device");
    content->There = GarageLabel(found);
    content->Here = GarageLabel(PlayerData::Self->Profile.Name, PlayerData::Self->Progression.CareerTrophies);
    content->RecoverAction = [this, done] { AskToLeave(done); };
    content->NewProgressAction = [this, found, done] { AskToTakeOver(found, done); };
    if (PopUpManager* popups = PopUpManager::Instance())
        popups->Show<PopupAccountRecovery>(content, PopupPriority::Top);
}

// The player wants the other garage. He is asked once more if he would lose trophies for good, because no login leads
// back to this garage. The first question stays open below: when he cancels, he can choose again.
void AccountLink::AskToLeave(const Done& done) {
    const PlayerData& player = *PlayerData::Self;
    const bool hasLogin = OrvelFacebook::Instance().IsConnected() || OrvelGameService::Instance().ConnectedToService();
    const bool hasTrophies = player.Progression.CareerTrophies != 0;
    if (hasLogin || !hasTrophies) return GoToOtherGarage(done);
    PopupConfirmationContent content;
    content.ConfirmIsRed = true;
    content.Message =
        Localization::Translate("Services/Recovery/Leave",
                                "<b>" + GarageLabel(player.Profile.Name, player.Progression.CareerTrophies) + "</b>");
    content.ConfirmationAction = [this, done] { GoToOtherGarage(done); };
    ShowPopupConfirmation(std::move(content), PopupPriority::Top);
}

void AccountLink::GoToOtherGarage(const Done& done) {
    const auto answered = IfLatest<PlayerDTO>([this, done](const PlayerDTO& found) {
        const bool hasPassword = found.Account && !found.Account->Password.empty();
        if (found.Id.empty() || !hasPassword) return done(LoginResult::Failed);
        KeepLogin(found.Id);
        Logins::Use(found.Id, found.Account->Password);
        if (MainController* game = MainController::Instance()) game->SoftReset();
    });
    constexpr bool WithPassword = true;
    ServerAPI::AccountAPI::GetAccount(answered, _provider->Token(), IsSocial(), WithPassword);
}

// The player keeps this garage. He is asked once more, since the login won't lead to the other one any more. The first
// question has closed, so he can't choose again: when he cancels, he is logged out.
void AccountLink::AskToTakeOver(const PlayerDTO& found, const Done& done) {
    ++_steps;  // an answer that is still on its way doesn't count any more
    PopupConfirmationContent content;
    content.Type = PopupConfirmations::UnlinkAccount;
    content.ConfirmIsRed = true;
    content.Message = Localization::Translate("Services/Recovery/Take Over", "<b>" + GarageLabel(found) + "</b>");
    content.ConfirmationAction = [this, owner = found.Id, done] {
        const auto unlinked =
            IfLatest<ServerMessageDTO>([this, done](const ServerMessageDTO&) { LinkToThisGarage(done); });
        ServerAPI::AccountAPI::Unlink(unlinked, _provider->Token(), IsSocial(), owner);
    };
    content.CancelAction = [this, done] {
        LogOut();
        done(LoginResult::Cancelled);
    };
    ShowPopupConfirmation(std::move(content), PopupPriority::Top);
}

}  // namespace vexa
