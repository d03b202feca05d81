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

namespace vexa {

// Asks which garage the player wants to keep. It waits here until the menu is open.
static std::function<void()> question;

void AccountLink::AskInMenu() {
    if (question && World::Instance().SceneName() == Gval::MenuSceneName) std::exchange(question, {})();
}

// An answer counts only while no later step has begun. A call that fails gives no answer at all.
template <class T>
std::function<void(const Result<T>&)> AccountLink::InTime(std::function<void(const T&)> act) {
    return [this, act = std::move(act), step = ++_steps](const Result<T>& result) {
        if (step == _steps) act(result.Data);
    };
}

bool AccountLink::IsConnected() const {
    return !_player.empty() && PlayerData::Self && _player == PlayerData::Self->Profile.Id;
}

void AccountLink::LogIn(Done done) {
    if (IsConnected()) return done(LoginResult::LoggedIn);
    _provider->LogIn([this, done = std::move(done)](LoginResult result) {
        if (result != LoginResult::LoggedIn) return done(result);
        constexpr bool IsRenewed = false;
        FollowLogin(done, IsRenewed);
    });
}

void AccountLink::Renew(Done done) {
    _player.clear();
    question = {};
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

// The player may have begun to drive before the answer came: then the question waits for the menu, unless the dialog
// with the login is still open.
static bool MayBeAsked() {
    const PopUpManager* popups = PopUpManager::Instance();
    return !MainController::IsRacing() || (popups && popups->PopupsActive);
}

void AccountLink::FollowLogin(Done done, bool isRenewed) {
    const auto answered = InTime<PlayerDTO>([this, done = std::move(done), isRenewed](const PlayerDTO& found) {
        if (found.Id.empty()) return LinkToThisGarage(done);
        if (found.Id == PlayerData::Self->Profile.Id) {
            KeepLogin(found.Id);
            return done(LoginResult::LoggedIn);
        }
        const int trophies = found.Progression ? found.Progression->CareerTrophies : 0;
        if (isRenewed && trophies <= PlayerData::Self->Progression.CareerTrophies) return;  // he plays on
        if (!isRenewed && MayBeAsked()) return AskWhich(found, done);
        question = [this, found, done] { AskWhich(found, done); };
        AskInMenu();  // asks at once if the menu is open
    });
    constexpr bool WithPassword = false;
    ServerAPI::AccountAPI::GetAccount(answered, _provider->Token(), IsSocial(), WithPassword);
}

void AccountLink::LinkToThisGarage(const Done& done) {
    const auto answered = InTime<ServerMessageDTO>([this, done](const ServerMessageDTO& answer) {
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

// Asks once more before the player leaves a garage to which no login leads back.
void AccountLink::AskToLeave(const Done& done) {
    const PlayerData& player = *PlayerData::Self;
    const bool hasLogin = OrvelFacebook::Instance().IsConnected() || OrvelGameService::Instance().ConnectedToService();
    if (hasLogin || player.Progression.CareerTrophies == 0) return GoToOtherGarage(done);
    PopupConfirmationContent content;
    content.Message =
        Localization::Translate("Services/Recovery/Leave",
                                "<b>" + GarageLabel(player.Profile.Name, player.Progression.CareerTrophies) + "</b>");
    content.ConfirmationAction = [this, done] { GoToOtherGarage(done); };
    ShowPopupConfirmation(std::move(content), PopupPriority::Top);
}

void AccountLink::GoToOtherGarage(const Done& done) {
    const auto answered = InTime<PlayerDTO>([this, done](const PlayerDTO& found) {
        if (found.Id.empty() || !found.Account || found.Account->Password.empty()) return done(LoginResult::Failed);
        KeepLogin(found.Id);
        Logins::Use(found.Id, found.Account->Password);
        if (MainController* game = MainController::Instance()) game->SoftReset();
    });
    constexpr bool WithPassword = true;
    ServerAPI::AccountAPI::GetAccount(answered, _provider->Token(), IsSocial(), WithPassword);
}

// Asks once more, since this login won't lead to the other garage any more.
void AccountLink::AskToTakeOver(const PlayerDTO& found, const Done& done) {
    ++_steps;  // an answer that is still on its way doesn't count any more
    PopupConfirmationContent content;
    content.Type = PopupConfirmations::UnlinkAccount;
    content.Message = Localization::Translate("Services/Recovery/Take Over", "<b>" + GarageLabel(found) + "</b>");
    content.ConfirmationAction = [this, owner = found.Id, done] {
        const auto answered =
            InTime<ServerMessageDTO>([this, done](const ServerMessageDTO&) { LinkToThisGarage(done); });
        ServerAPI::AccountAPI::Unlink(answered, _provider->Token(), IsSocial(), owner);
    };
    content.CancelAction = [this, done] {
        LogOut();
        done(LoginResult::Cancelled);
    };
    ShowPopupConfirmation(std::move(content), PopupPriority::Top);
}

}  // namespace vexa
