#include "services/accounts/AccountLink.h"

#include "backend/Logins.h"
#include "backend/ServerAPI.h"
#include "core/flow/MainController.h"
#include "core/popups/PopupConfirmation.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "services/accounts/PopupAccountRecovery.h"
#include "services/accounts/PopupServices.h"

namespace vexa {

static void Recover(LoginProvider& provider, bool isSocial) {
    ServerAPI::AccountAPI::GetAccount(
        [&provider](const Result<PlayerDTO>& result) {
            if (result.Data.Id.empty() || !result.Data.Account || result.Data.Account->Password.empty()) return;
            provider.Remember();
            Logins::Use(result.Data.Id, result.Data.Account->Password);
            if (MainController* game = MainController::Instance()) game->SoftReset();
        },
        provider.Token(), isSocial, true);
}

static void Link(LoginProvider& provider, bool isSocial) {
    ServerAPI::AccountAPI::UpdateAccount(
        [&provider](const Result<ServerMessageDTO>& result) {
            if (result.Data.IsDone()) provider.Remember();
        },
        provider.Token(), isSocial);
}

// The other player can't be found with this login any more, so nobody takes it by the way.
static void AskToTakeOver(LoginProvider& provider, bool isSocial, const std::string& owner, const std::string& name) {
    PopupConfirmationContent question;
    question.Type = PopupConfirmations::UnlinkAccount;
    question.Message = Localization::Translate("Services/Recovery/Take Over", "<b>" + name + "</b>");
    question.ConfirmationAction = [&provider, isSocial, owner] {
        ServerAPI::AccountAPI::Unlink([&provider, isSocial](const auto&) { Link(provider, isSocial); },
                                      provider.Token(), isSocial, owner);
    };
    question.CancelAction = [&provider] {
        provider.LogOut();
        const PopUpManager* popups = PopUpManager::Instance();
        if (auto* services = popups ? dynamic_cast<PopupServices*>(popups->ActivePopup()) : nullptr)
            services->Refresh();
    };
    ShowPopupConfirmation(std::move(question), PopupPriority::Top);
}

void LinkAccount(LoginProvider& provider, bool isSocial, bool onlyIfBetter) {
    ServerAPI::AccountAPI::GetAccount(
        [=, &provider](const Result<PlayerDTO>& result) {
            const PlayerDTO& found = result.Data;
            if (found.Id.empty()) return Link(provider, isSocial);
            const int trophies = found.Progression ? found.Progression->CareerTrophies : 0;
            const bool isWeaker = onlyIfBetter && trophies <= PlayerData::Self->Progression.CareerTrophies;
            if (found.Id == PlayerData::Self->Profile.Id || isWeaker) return provider.Remember();
            const auto content = std::make_shared<PopupAccountRecoveryContent>();
            const std::string name = Text::EscapeLine(found.Profile ? found.Profile->Name : "");
            content->Who = name + "  " + ToTrophiesFormat(trophies);
            content->RecoverAction = [&provider, isSocial] { Recover(provider, isSocial); };
            content->NewProgressAction = [&provider, isSocial, name, owner = found.Id] {
                AskToTakeOver(provider, isSocial, owner, name);
            };
            if (PopUpManager* popups = PopUpManager::Instance())
                popups->Show<PopupAccountRecovery>(content, PopupPriority::Top);
        },
        provider.Token(), isSocial, false);
}

}  // namespace vexa
