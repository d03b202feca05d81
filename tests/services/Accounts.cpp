#include "backend/ServerAPI.h"
#include "core/popups/PopupConfirmation.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/PopupAccountRecovery.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

// Logs in with the same name every time.
class Typist : public LoginProvider {
public:
    bool IsRemembered = false;

    void LogIn(std::function<void(LoginResult)> done) override {
        ServerAPI::AccountAPI::LogIn(
            [this, done = std::move(done)](const Result<LoginTokenDTO>& result) {
                _token = result.Data;
                done(LoginResult::LoggedIn);
            },
            {LoginService::Social, "ada@home", "secret"});
    }
    void LogOut() override {
        _token = {};
        IsRemembered = false;
    }
    void Remember() override { IsRemembered = true; }
    const LoginTokenDTO& Token() const override { return _token; }

private:
    LoginTokenDTO _token;
};

TEST_F(Account, ALoginLeadsBackToItsPlayerWhoeverLoggedOut) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const std::string ada = PlayerData::Self->Profile.Id;
    auto made = std::make_unique<Typist>();
    Typist& login = *made;
    OrvelFacebook account(std::move(made));
    const auto logIn = [&] { account.Login([](LoginResult) {}); };
    logIn();
    ASSERT_TRUE(game.Happens([&] { return login.IsRemembered; }));
    account.Logout();
    EXPECT_FALSE(account.IsConnected());

    OrvelHTTPManager::SetPlayerId("");
    Preferences::SetSecret("LOGINS", "");
    ASSERT_TRUE(game.LogIn());
    const std::string bob = PlayerData::Self->Profile.Id;
    ASSERT_NE(bob, ada);
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    const auto shown = [&]<class T>(T*& popup) {
        return game.Happens([&] { return (popup = dynamic_cast<T*>(popups.ActivePopup())) != nullptr; });
    };
    PopupAccountRecovery* choice = nullptr;
    logIn();
    ASSERT_TRUE(shown(choice));
    EXPECT_FALSE(login.IsRemembered) << "who quits now isn't logged in the next time";
    choice->NewProgress();
    PopupConfirmation* question = nullptr;
    ASSERT_TRUE(shown(question));
    question->CancelButtonClick();
    EXPECT_FALSE(account.IsConnected());

    logIn();
    ASSERT_TRUE(shown(choice));
    account.Logout();
    choice->Deactivate();
    logIn();
    ASSERT_TRUE(shown(choice));
    choice->Recover();
    EXPECT_TRUE(game.Happens([&] { return OrvelHTTPManager::PlayerId() == ada; }));
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Profile.Id, ada);
}

}  // namespace
