/*
 * Drives two login services against a test server and checks which player the device belongs to
 * after a login that is already tied to another garage. Typist gives the same name and password
 * each time, so the second player on the device meets the account of the first. The server's
 * answers don't come at once, so the tests wait with Happens before they look at popups or ids.
 * PlayerData::Self and the player id of OrvelHTTPManager are shared by the whole process, and
 * BeginAnew replaces both between two players.
 */
#include "backend/ServerAPI.h"
#include "core/popups/PopupConfirmation.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/OrvelGameService.h"
#include "services/accounts/PopupAccountRecovery.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

// A player who always logs in with the same name and password.
class Typist : public LoginProvider {
public:
    explicit Typist(LoginService service) : _service(service) {}

    bool IsRemembered = false;

    void LogIn(std::function<void(LoginResult)> done) override {
        ServerAPI::AccountAPI::LogIn(
            [this, done = std::move(done)](const Result<LoginTokenDTO>& result) {
                // The token is stored before done is called, so that code run by done can already
                // read it through Token. The request holds a plain pointer to this provider, which
                // must therefore live until the answer arrives.
                _token = result.Data;
                done(LoginResult::LoggedIn);
            },
            {_service, "ada@home", "secret"});
    }
    void LogOut() override {
        _token = {};
        IsRemembered = false;
    }
    void Remember() override { IsRemembered = true; }
    const LoginTokenDTO& Token() const override { return _token; }

private:
    const LoginService _service;
    LoginTokenDTO _token;
};

// Makes the device forget its player, and logs in as a new one. Returns his id.
std::string BeginAnew(AccountGame& game) {
    OrvelHTTPManager::SetPlayerId("");
    Preferences::SetSecret("LOGINS", "");
    EXPECT_TRUE(game.LogIn());
    return PlayerData::Self->Profile.Id;
}

// Ada has connected her account. Then the same device begins anew as Bob, and logs in to that account.
TEST_F(Account, ALoginLeadsBackToItsPlayer) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const std::string ada = PlayerData::Self->Profile.Id;
    auto made = std::make_unique<Typist>(LoginService::Social);
    // Taken before the move, since made is null afterwards. The object itself stays where it is
    // and lives as long as account owns it.
    Typist& login = *made;
    OrvelFacebook account(std::move(made));
    const auto logIn = [&] { account.Login([](LoginResult) {}); };
    logIn();
    ASSERT_TRUE(game.Happens([&] { return login.IsRemembered; }));
    account.Logout();
    EXPECT_FALSE(account.IsConnected());

    const std::string bob = BeginAnew(game);
    ASSERT_NE(bob, ada);
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    // T is deduced from the pointer handed in. Each try assigns it anew, so a pointer left from an
    // earlier popup can't pass for the awaited one, and a popup of another kind counts as none.
    const auto waitFor = [&]<class T>(T*& popup) {
        return game.Happens([&] { return (popup = dynamic_cast<T*>(popups.ActivePopup())) != nullptr; });
    };
    PopupAccountRecovery* choice = nullptr;
    logIn();
    ASSERT_TRUE(waitFor(choice));
    EXPECT_FALSE(login.IsRemembered) << "a player who quits now isn't logged in the next time";
    choice->NewProgress();
    PopupConfirmation* question = nullptr;
    ASSERT_TRUE(waitFor(question)) << "the login would no longer lead to Ada's garage";
    question->CancelButtonClick();
    EXPECT_FALSE(account.IsConnected());

    // Bob chooses Ada's garage, but logs out before the server answers.
    logIn();
    ASSERT_TRUE(waitFor(choice));
    choice->Recover();
    account.Logout();
    choice->Deactivate();  // Recover has left it open
    logIn();
    ASSERT_TRUE(waitFor(choice));
    // The choice made before Logout must not move the device to Ada's garage.
    EXPECT_EQ(OrvelHTTPManager::PlayerId(), bob);

    // Bob now has progress to lose, so this time Recover leads to a question that has to be
    // confirmed before the id changes.
    PlayerData::Self->Progression.CareerTrophies = 7;
    choice->Recover();
    ASSERT_TRUE(waitFor(question)) << "no login would lead back to Bob's trophies";
    question->ConfirmationButtonClick();
    EXPECT_TRUE(game.Happens([&] { return OrvelHTTPManager::PlayerId() == ada; }));
    // The id is Ada's by now, and logging in with it brings her record into PlayerData::Self.
    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Profile.Id, ada);
}

TEST_F(Account, IsConnectedOnlyToTheGarageToWhichTheLoginLeads) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const std::string ada = PlayerData::Self->Profile.Id;
    OrvelGameService service(std::make_unique<Typist>(LoginService::Device));
    const auto isConnected = [&] { return service.ConnectedToService(); };
    service.SignIn([](LoginResult) {});
    ASSERT_TRUE(game.Happens(isConnected));

    BeginAnew(game);
    EXPECT_FALSE(isConnected());
    service.Connect();
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    // The server answers this call after those of Connect.
    bool isAnswered = false;
    ServerAPI::AccountAPI::GetAccount([&](const auto&) { isAnswered = true; }, {}, /*facebook=*/false,
                                      /*recover=*/false);
    ASSERT_TRUE(game.Happens([&] { return isAnswered; }));
    EXPECT_FALSE(isConnected()) << "the login still leads to the old garage";
    EXPECT_FALSE(popups.ActivePopup()) << "a garage without more trophies isn't offered";
    service.SignIn([](LoginResult) {});
    ASSERT_TRUE(game.Happens([&] { return popups.ActivePopup() != nullptr; }))
        << "a player who signs in himself may choose";
    // A cast to a reference throws std::bad_cast if another kind of popup is active, so the test
    // fails instead of using a null pointer.
    dynamic_cast<PopupAccountRecovery&>(*popups.ActivePopup()).NewProgress();
    dynamic_cast<PopupConfirmation&>(*popups.ActivePopup()).ConfirmationButtonClick();
    EXPECT_TRUE(game.Happens(isConnected));

    ASSERT_TRUE(game.LogIn());
    service.Connect();
    EXPECT_TRUE(game.Happens(isConnected)) << "now the login leads to the new garage";
    EXPECT_NE(PlayerData::Self->Profile.Id, ada);
}

}  // namespace
