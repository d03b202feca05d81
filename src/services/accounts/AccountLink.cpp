#include "services/accounts/AccountLink.h"

#include "backend/ServerAPI.h"
#include "core/flow/MainController.h"
#include "core/popups/PopUpManager.h"
#include "core/values/FormattingExtensions.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "services/accounts/PopupAccountRecovery.h"

namespace vexa {

static void Recover(const LoginTokenDTO& login, bool isSocial) {
    ServerAPI::AccountAPI::GetAccount(
        [](const Result<PlayerDTO>& result) {
            if (result.Data.Id.empty() || !result.Data.Account || result.Data.Account->Password.empty()) return;
            OrvelHTTPManager::SetPassword(result.Data.Account->Password);
            OrvelHTTPManager::SetPlayerId(result.Data.Id);
            if (MainController* game = MainController::Instance()) game->SoftReset();
        },
        login, isSocial, true);
}

static void Link(const LoginTokenDTO& login, bool isSocial) {
    ServerAPI::AccountAPI::UpdateAccount({}, login, isSocial);
}

void LinkAccount(const LoginTokenDTO& login, bool isSocial, bool onlyIfBetter) {
    ServerAPI::AccountAPI::GetAccount(
        [=](const Result<PlayerDTO>& result) {
            const PlayerDTO& found = result.Data;
            if (found.Id.empty()) return Link(login, isSocial);
            const int trophies = found.Progression ? found.Progression->CareerTrophies : 0;
            if (found.Id == PlayerData::Self->Profile.Id) return;
            if (onlyIfBetter && trophies <= PlayerData::Self->Progression.CareerTrophies) return;
            const auto content = std::make_shared<PopupAccountRecoveryContent>();
            content->Who =
                Text::EscapeLine(found.Profile ? found.Profile->Name : "") + "  " + ToTrophiesFormat(trophies);
            content->RecoverAction = [=] { Recover(login, isSocial); };
            content->NewProgressAction = [=] { Link(login, isSocial); };
            if (PopUpManager* popups = PopUpManager::Instance())
                popups->Show<PopupAccountRecovery>(content, PopupPriority::Top);
        },
        login, isSocial, false);
}

}  // namespace vexa
