/*
 * Checks several small services: unlock notices, the cooldown and order of ads, local
 * notifications, the reward manager and the social profile. Much of their state is static or lives
 * in the World, so the tests put back what they change. The longest test drives a
 * FacebookOrvel::Profile through a fake service. The profile sends its requests there, gets most
 * answers within the same call and tells its listeners about logins and logouts; the test compares
 * both what was asked and what was told.
 */
#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "core/values/EnvironmentSettings.h"
#include "services/NotificationManager.h"
#include "spare/services/BonusOffer.h"
#include "spare/services/InterstitialQueue.h"
#include "spare/services/LocalNotifications.h"
#include "spare/services/RewardData.h"
#include "spare/services/SocialProfile.h"

namespace vexa {

TEST(PopUpUnlockNotification, ListsUnlocksARowEach) {
    auto& manager = Object::Create("Popups").Add<PopUpManager>();
    auto content = std::make_shared<PopUpUnlockNotificationContent>();
    content->RewardData.NewCars = {BaseCar::Pico, BaseCar::Badger};
    content->RewardData.NewThemes = {ThemeInfo::Moon};
    ASSERT_TRUE(manager.Show<PopUpUnlockNotification>(content));
    std::vector<std::string> rows;
    // Reads the rows from the tree of the open popup, so their order is checked too: cars first,
    // then themes.
    for (auto* row : manager.ActivePopup()->Owner().GetAllInChildren<PopUpUnlockNotificationItem>())
        rows.push_back(row->RewardDescription->Value);
    EXPECT_EQ(rows, (std::vector<std::string>{"Pico", "Badger", "Moon tracks"}));
    World::Instance().Clear();
}

TEST(BonusOffer, ARemoteCooldownCountsOnlyInProduction) {
    // IsProduction is still false at this point, so the first check shows that the remote value is
    // ignored.
    GameConfig::RemoteSettings = {{"BonusOfferCooldownInSeconds", 60}};
    EXPECT_EQ(BonusOffer::BonusOfferAdCooldown(), 120) << "the usual cooldown";
    EnvironmentSettings::Active().IsProduction = true;
    EXPECT_EQ(BonusOffer::BonusOfferAdCooldown(), 60);
    // Both settings are shared by the whole process, so they go back for the next test.
    EnvironmentSettings::Active().IsProduction = false;
    GameConfig::RemoteSettings.clear();
}

TEST(InterstitialQueue, FollowsWhatThePlayerHasBought) {
    // Each cycle has one entry, and a different one, so front() tells which cycle was chosen.
    GameConfig::Economy.NormalAdCycle = {InterstitialType::ForcedAd};
    GameConfig::Economy.BundlePurchaserAdCycle = {InterstitialType::SpecialFree};
    PlayerProgression player;
    EXPECT_EQ(InterstitialQueue(player).front(), InterstitialType::ForcedAd);
    player.AddModifier("BundlePurchased", 0);  // its value isn't used
    EXPECT_EQ(InterstitialQueue(player).front(), InterstitialType::SpecialFree);
    GameConfig::Economy = {};
}

TEST(LocalNotifications, AreCancelledOnlyWhileThePlayerAllowsThem) {
    LocalNotifications::SetNotificationsScheduled(true);
    EXPECT_TRUE(LocalNotifications::NotificationsScheduled());
    LocalNotifications::CancelAllNotifications();
    EXPECT_FALSE(LocalNotifications::NotificationsScheduled());
    // While notifications are off, cancelling does nothing, so the flag set next stays true.
    NotificationManager::SetNotificationsEnabled(false);
    LocalNotifications::SetNotificationsScheduled(true);
    LocalNotifications::CancelAllNotifications();
    EXPECT_TRUE(LocalNotifications::NotificationsScheduled());
    // The order matters: the flag is static, and cancelling clears it only once notifications are
    // on again.
    NotificationManager::SetNotificationsEnabled(true);
    LocalNotifications::CancelAllNotifications();
}

TEST(RewardManager, IsTheOneInTheWorldAndKeepsItsEventManager) {
    // Needs a World without a RewardManager. Instance() then gives null, so a caller has to reckon
    // with that.
    EXPECT_EQ(RewardManager::Instance(), nullptr);
    auto& manager = Object::Create("Rewards").Add<RewardManager>();
    EXPECT_EQ(RewardManager::Instance(), &manager);
    // Compares addresses, so a manager that made a new EventManager for each call would fail.
    EXPECT_EQ(&manager.EventManager(), &manager.EventManager());
    World::Instance().Clear();
}

TEST(SocialProfile, ReadsThePlayerAndHisFriends) {
    // Notes requests in Asked and answers logins and queries within the call. Only pictures wait,
    // until the test calls SendPicture.
    struct Service : FacebookOrvel::Graph {
        // Stays until the test replaces it, so it must fit the next request that reads it.
        Json NextAnswer;
        std::string Asked;       // what the game has asked for, in order
        std::string Permission;  // the only one that the player has given
        // Empty until the first Fetch; calling it earlier would throw.
        std::function<void(std::shared_ptr<Texture>)> SendPicture;
        std::string Id;  // of the player; empty while he isn't logged in

        std::string UserId() const override { return Id; }
        void LogIn(std::span<const std::string_view> permissions, Answer answer) override {
            // Only the last permission is noted, which is enough to tell the two kinds of login
            // apart.
            Asked += std::string(permissions.back()) + " ";
            // An empty text means success, and otherwise the text is the reason for the failure.
            answer(Id.empty() ? "no" : "", {});
        }
        bool Permits(std::string_view permission) const override { return permission == Permission; }
        void Ask(std::string_view method, const std::string& path, const Json& fields, Answer answer) override {
            // The query after the question mark is cut off, so the expected text doesn't depend on
            // it. A request without a score adds nothing in that place.
            Asked += std::string(method) + path.substr(0, path.find('?')) + fields["score"].AsString() + " ";
            answer("", NextAnswer);
        }
        void Invite(const std::string&, std::function<void(const std::string&)>) override {}
        void LogOut() override {
            Asked += "out";
            Id.clear();
        }
        void Fetch(const std::string&, std::function<void(std::shared_ptr<Texture>)> done) override {
            // Keeps the callback instead of calling it, so the test can look at the profile while
            // the picture is still on its way.
            SendPicture = done;
        }
    } service;
    FacebookOrvel::Profile profile(service);
    std::string told;  // by the profile, to its listeners
    profile.OnLoginFail.Add([&](const std::string& why) { told += why + " "; });
    profile.OnLogin.Add([&](const std::string& id) { told += id + " "; });
    profile.OnLogout.Add([&] { told += "out"; });

    // The first two logins fail, since the service knows no player yet.
    profile.LogIn();
    profile.LogInToWrite();

    // Now both succeed. Only LogIn then asks for the player's data, and tells that he is logged in.
    service.Id = "7";
    service.NextAnswer = ParseJson(R"({"id":"7","first_name":"Ada","picture":{"data":{"url":"x"}}})").Value;
    profile.LogIn();
    profile.LogInToWrite();
    EXPECT_EQ(service.Asked, "public_profile publish_to_groups public_profile GET/me publish_to_groups ");
    ASSERT_TRUE(profile.Player);
    EXPECT_EQ(profile.Player->FirstName, "Ada");

    // The player's picture comes later than his name.
    auto& face = Object::Create("Face").Add<SpriteRenderer>();
    // The sprite is handed over before there is a picture, and gets it when it arrives.
    profile.Player->ShowPicture(face);
    EXPECT_FALSE(profile.PlayerProfilePictureReady());
    service.SendPicture(Texture::White());
    EXPECT_TRUE(profile.PlayerProfilePictureReady());
    EXPECT_EQ(face.Texture, Texture::White());

    // The friends must be known before the scores, which are matched to them by id.
    service.NextAnswer = ParseJson(R"({"data":[{"id":"8","first_name":"Max"}]})").Value;
    profile.Request();
    ASSERT_EQ(profile.Friends.size(), 1u);
    // Friend 8 gets 5 points, and the 3 belongs to player 7 himself. The entry for 9 is neither of
    // them and has no score, so it must be harmless.
    service.NextAnswer =
        ParseJson(R"({"data":[{"user":{"id":"8"},"score":5},{"user":{"id":"7"},"score":3},{"user":{"id":"9"}}]})")
            .Value;
    profile.GetScores();
    EXPECT_EQ(profile.Friends[0]->Score, 5);
    service.NextAnswer = ParseJson(R"({"data":[{"name":"Cars"},{"name":"Forests"}]})").Value;
    profile.GetLikes([](const auto& pages) { EXPECT_EQ(pages, (std::vector<std::string>{"Cars", "Forests"})); });

    // Only the 4 is sent: the 9 comes without the permission, and the player already has a score of 3.
    service.Asked.clear();
    profile.PostScore(9);
    service.Permission = "publish_actions";
    profile.PostScore(3);
    profile.PostScore(4);
    profile.DeletePermissions();  // also logs the player out at the service
    // A path may lack the slash in front, as the one for DELETE does.
    EXPECT_EQ(service.Asked, "POST/me/scores4 DELETEme/permissions/ out");

    profile.LogOut();
    EXPECT_TRUE(profile.Player) << "the service has no player to log out";
    // Puts the player back at the service, since DeletePermissions has led to an empty id there.
    service.Id = "7";
    profile.LogOut();
    EXPECT_FALSE(profile.Player);
    // Two failed logins, one login and one logout. A successful LogInToWrite tells nothing, and
    // neither does the LogOut that found no player.
    EXPECT_EQ(told, "no no 7 out");
    World::Instance().Clear();
}

}  // namespace vexa
