#include "services/accounts/LoginSheet.h"

#include <utility>

#include "backend/ServerAPI.h"
#include "core/sound/SoundManager.h"
#include "core/widgets/BackKey.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"

namespace vexa {

static const RegisterComponent<LoginSheet> registered("LoginSheet");
static const RegisterCall<&LoginSheet::LogIn> logsIn("LoginSheet.LogIn");
static const RegisterCall<&LoginSheet::Cancel> cancels("LoginSheet.Cancel");

void LoginSheet::Ask(LoginService service, std::function<void(LoginResult, const LoginTokenDTO&)> done) {
    BackKey::LeaveTo(*this);  // until this sheet is gone, no page below it hears of the back key
    _service = service;
    _done = std::move(done);
    Title->Value =
        Localization::Translate(service == LoginService::Social ? "Services/Sheet/Social" : "Services/Sheet/Device");
}

void LoginSheet::OnFrame() {
    if (!BackKey::WentDown(this)) return;
    BackKey::Take();
    SoundManager::PlayUISound("UI_main_btn_back");
    Cancel();
}

void LoginSheet::LogIn() {
    if (Waiting->IsActive() || UserName->Value.empty() || Password->Value.empty()) return;
    Waiting->SetActive(true);
    ServerAPI::AccountAPI::LogIn(
        [self = Ref<LoginSheet>(this)](const Result<LoginTokenDTO>& result) {
            if (!self) return;
            const bool isIn = !result.Data.UserId.empty();
            self->Finish(isIn ? LoginResult::LoggedIn : LoginResult::Failed, result.Data);
        },
        {_service, UserName->Value, Password->Value});
}

void LoginSheet::Finish(LoginResult result, const LoginTokenDTO& token) {
    const auto tell = std::exchange(_done, {});
    if (!tell) return;  // Destroy below calls OnDestroyed, and that calls Finish a second time
    Owner().Destroy();
    tell(result, token);
}

}  // namespace vexa
