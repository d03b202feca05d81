/*
 * Checks which events two separate analytics send, and when. Recorder puts what Analytics logs
 * into the list events, while the test of Ostrel::Api replaces Post and collects the parsed
 * bodies. Time is driven by hand and moves with the frames that Run makes, so a minute and a half
 * of play needs no real waiting. Analytics wants both accepted terms and a logged-in player before
 * it starts a session, whereas Ostrel::Api wants only Begin.
 */
#include <gtest/gtest.h>

#include "backend/OrvelHTTPManager.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "services/Analytics.h"
#include "services/ostrel/Api.h"

using namespace vexa;

namespace {

// Kept outside Recorder, because Analytics makes and owns its client. The constructor of Services
// empties it for each test.
std::vector<std::pair<std::string, AnalyticsProperties>> events;

class Recorder : public AnalyticsClient {
public:
    void SetLogging(bool) override {}
    void Initialize(const std::string&, const std::string&) override {}
    void LogEvent(const std::string& name, const AnalyticsProperties& properties) override {
        events.emplace_back(name, properties);
    }
    void SetUserProperty(const std::string&, const Json&) override {}
};

class Services : public testing::Test {
protected:
    Services() {
        Time::DriveByHand(1'700'000'000);
        Analytics::MakeClient = [] { return std::make_unique<Recorder>(); };
        events.clear();
    }
    ~Services() override {
        PlayerData::Self = nullptr;
        World::Instance().Clear();
    }
    static std::string Names() {
        std::string names;
        for (const auto& [name, properties] : events) names += name + " ";
        return names;
    }
    static void LogIn() {
        PlayerData::Self = std::make_shared<PlayerData>();
        PlayerData::Self->PlayerStatistics = StatsManager::Instance().Initialize("", nullptr);
    }
    static void Run(float seconds) {
        // Steps of a tenth of a second: Run(0.2f) makes two frames, enough for the analytics to
        // notice a login and start.
        for (float t = 0; t < seconds; t += 0.1f) World::Instance().Frame(0.1f);
    }
};

}  // namespace

TEST_F(Services, AnalyticsBeginWhenTheTermsAreAccepted) {
    auto& analytics = Object::Create("Analytics").Add<Analytics>();
    LogIn();
    Run(1);
    Analytics::LogEvent("TOO_EARLY");
    EXPECT_EQ(Names(), "") << "the terms aren't accepted yet";
    PlayerData::Self = nullptr;
    analytics.Init(/*firstTimeInit=*/true);  // called when the player accepts the terms
    Run(1);
    EXPECT_EQ(Names(), "") << "nobody has logged in yet";
    LogIn();
    Run(0.2f);
    EXPECT_EQ(Names(), "LAUNCH_FIRST_TIME SESSION_STARTED ");
    EXPECT_EQ(events[1].second["launch_count"].AsNumber(), 1);

    Run(90);
    // The pause ends the session and tells its length. About two seconds ran before the session
    // began, and with a tolerance of 1 they would show if they were counted.
    World::Instance().SetPaused(true);
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(events[2].first, "SESSION_COMPLETED");
    EXPECT_NEAR(static_cast<double>(events[2].second["session_time"].AsInt()), 90, 1);
    World::Instance().SetPaused(false);
    EXPECT_EQ(events.size(), 3u) << "coming back to the game isn't told as another start";
}

TEST_F(Services, NoFirstLaunchIsToldOfAKnownPlayer) {
    OrvelHTTPManager::SetPlayerId("someone");  // a known player has accepted the terms before
    // No call of Init is needed here: a player id that is already set when the component starts is
    // enough.
    Object::Create("Analytics").Add<Analytics>();
    LogIn();
    Run(0.2f);
    EXPECT_EQ(Names(), "SESSION_STARTED ");
}

TEST_F(Services, TheGamesOwnAnalyticsTellOfEachStart) {
    std::vector<Json> sent;
    Ostrel::Api::EventsBaseUrl = "https://example.org/v1/events";
    Ostrel::Api::Post = [&](const std::string& url, const std::string& body) {
        EXPECT_EQ(url, "https://example.org/v1/events/");
        sent.push_back(ParseJson(body).Value);
    };
    Ostrel::Api::AdWatched("too early", /*revenue=*/0, /*lifetimeRevenue=*/0);
    Ostrel::Api::Begin();
    Run(1);
    // There is one event after a second: the AdWatched before Begin was dropped, not kept for
    // later.
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0]["Type"].AsString(), "AppInstalled");
    EXPECT_EQ(sent[0]["TimeStamp"], sent[0]["InstallTimeStamp"]);
    EXPECT_FALSE(sent[0].Has("AdId")) << "empty texts aren't sent";

    // An identifier can't contain a hyphen, so this one stands for the language code "en-US", which is sent instead.
    Ostrel::Api::AdWatched("Crate", /*revenue=*/0.5, /*lifetimeRevenue=*/2,
                           {{"adNetwork", "thisShouldBeENHyphenUS"}, {"country", ""}});
    // The whole text is compared, so order and number form count: the lifetime revenue 2 goes out
    // as 2.0, and the empty country is left out.
    EXPECT_EQ(sent[1]["Data"].Text(),
              R"({"Placement":"Crate","Revenue":0.5,"LifetimeRevenue":2.0,"adNetwork":"en-US"})");
    World::Instance().Clear();
    EXPECT_EQ(sent.at(2)["Type"].AsString(), "AppQuit");

    // A device that never tells its referrer, and doesn't allow its advertising id to be used. After five seconds, the
    // start is told without them.
    struct Phone : Ostrel::DeviceProvider {
        void FetchReferrer(std::function<void(const std::string&)>) override {}
        void RequestAdvertisingId(std::function<void(const std::string&, bool)> answer) override {
            answer("ad", false);
        }
    };
    Ostrel::Api::MakeDevice = [] { return std::make_unique<Phone>(); };
    // The install was told at the first start, so this one is told as AppStarted. Four seconds are
    // too few for the five of waiting, and six are enough.
    Ostrel::Api::Begin();
    Run(4);
    EXPECT_EQ(sent.size(), 3u);
    Run(2);
    ASSERT_EQ(sent.size(), 4u);
    EXPECT_EQ(sent[3]["Type"].AsString(), "AppStarted");
    EXPECT_EQ(sent[3]["Data"]["Sessions"].AsInt(), 1) << "there was one start before";
    EXPECT_EQ(sent[3]["PlayerId"], sent[0]["PlayerId"]);
    // The phone did answer with an id, but with false beside it, so the id must not be sent.
    EXPECT_FALSE(sent[3].Has("AdId"));
    World::Instance().Clear();
}
