#include "app/Boot.h"
#include "career/CupManager.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "player/record/StatsManager.h"
#include "progression/rewards/UIRewardItem.h"
#include "race/results/ChampionshipRaceResultPanelAI.h"
#include "reports/PaperRace.h"
#include "store/LootGrants.h"
#include "store/StoreManager.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

// A player who comes twice a day. Each visit begins with a login at the server.
class Week : public Account {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        Random::Shared() = Random(7);
        EnvironmentSettings::Active().CheatsActive = true;  // the clock may be put forward
        ConnectRooms();
    }
    void TearDown() override {
        EnvironmentSettings::Active().CheatsActive = false;
        AccountGame::End();
    }

    static void Run(float seconds) {
        for (float t = 0; t < seconds; t += 0.1f) World::Instance().Frame(0.1f);
    }

    // Finishes a race and presses all buttons of its result page. The page must announce the points for silver crates
    // that the player really gets. Then he opens his crates.
    void Race() {
        const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
        const auto points = [&] { return box.SilverChestPoints + 100 * box.SilverChestsUnlocked; };
        const int before = points();
        Object& page = *Instantiate("widgets/race/cup-result");
        auto& panel = *page.GetInChildren<ChampionshipRaceResultPanelAI>(InactiveToo);
        const int place = Random::Shared().Range(0, 4);  // one of the first four, counted from 0
        panel.Initialize(DriveOnPaper(place), /*onPanelClose=*/{}, /*onRestart=*/{}, /*onNextRace=*/{});
        panel.SwitchToResultsView();
        Run(7);
        int announced = 0;
        if (panel.inspContinueToRewardsButton->Owner().IsActive()) {
            panel.OnContinueToRewardsClicked();
            Run(1);
            for (const auto* item : page.GetAllInChildren<UIRewardItem>(InactiveToo)) {
                if (item->Reward.RewardType != RewardType::SilverChestPoints) continue;
                announced += item->Reward.Amount;
                const int now = before + announced;
                const bool isCrateFull = now / 100 > before / 100;
                EXPECT_EQ(item->Goal->inspBarValueText->Value,
                          isCrateFull ? "Crate full!" : std::to_string(now) + "/100");
            }
        }
        panel.OnNextRaceButtonClicked();
        EXPECT_EQ(points(), before + announced);
        page.Destroy();
        for (; box.SilverChestsUnlocked > 0; ++_silver) OpenOwnedChest(LootBoxType::Silver);
        for (; box.GoldChestsUnlocked > 0; ++_gold) OpenOwnedChest(LootBoxType::Gold);
    }

    // The crate that the shop gives away, after an advertisement.
    void TakeGift() {
        const auto& sets = StoreManager::Instance().GetLocalStore().ProductSets;
        const auto& gifts = *std::ranges::find(sets, "set_daily", &StoreProductSetData::Id);
        const auto crate = std::ranges::find(gifts.Products, "dcSilver", &StoreProductData::ProductId);
        ASSERT_TRUE(StoreManager::Instance().Buy(gifts.Id, static_cast<std::size_t>(crate - gifts.Products.begin())));
        ++_silver;
    }

    int _silver = 0, _gold = 0;
};

}  // namespace

TEST_F(Week, GivesTheCratesThatTheEconomyPromises) {
    AccountGame game(Folder);
    game.StartServer();
    for (int visit = 0; visit < 14; ++visit) {
        ASSERT_TRUE(game.LogIn());
        CupManager::Instance().Initialize("street");
        for (int race = 0; race < 7 + visit % 2; ++race) Race();  // fifteen a day
        if (visit % 2 == 0) TakeGift();
        TimeUtils::SkipTime(TimeUtils::HALF_DAY_AS_SECONDS);
    }
    std::printf("A week gave %d silver and %d gold crates\n", _silver, _gold);
    // content/ECONOMY.md promises 4 to 5 silver crates a day, and a gold one for every eight of them.
    constexpr int least = 4 * 7, most = 5 * 7;
    EXPECT_GE(_silver, least);
    EXPECT_LE(_silver, most);
    EXPECT_GE(_gold, least / 8);
    EXPECT_LE(_gold, most / 8);
}
