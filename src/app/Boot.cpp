/*
 * Connects the lower rooms of the game to the higher ones, in both directions. Requests from below
 * go through ports: the small classes here pass them on to managers, menus and popups, and
 * BindPorts names the object that answers for each port. News from below comes through events, to
 * which Listen adds its handlers. ConnectRooms runs both steps, ports first, so the ports are
 * bound before a handler added here can run. The classes defined here have no fields; what they
 * report or change lives in the managers they call.
 */
#include "app/Boot.h"

#include "backend/OrvelHTTPManager.h"
#include "backend/second/Backend.h"
#include "career/CupCareer.h"
#include "career/events/RaceEventController.h"
#include "core/ports/Purchases.h"
#include "core/ports/Shop.h"
#include "core/ports/StartUp.h"
#include "core/ports/Teams.h"
#include "core/ports/Tutorial.h"
#include "menu/LootOfMenu.h"
#include "menu/StateShopView.h"
#include "menu/WelcomeToMenu.h"
#include "menu/career/PopupLeagueUpdate.h"
#include "menu/career/StateRaceView.h"
#include "multiplayer/RoomPlay.h"
#include "player/DropGenerator.h"
#include "player/RecordedPlayer.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/record/UIUpdateManager.h"
#include "player/saving/PopupGameUpdateRequired.h"
#include "player/saving/ServicesController.h"
#include "progression/PlayerProgressionManager.h"
#include "progression/RewardClaims.h"
#include "progression/days/DailyObjectiveManager.h"
#include "progression/tutorial/TutorialManager.h"
#include "relay/room/User.h"
#include "services/AdManager.h"
#include "services/Analytics.h"
#include "services/PopupTermsOfService.h"
#include "services/TavloAnalyticsManager.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/OrvelGameService.h"
#include "services/ostrel/Api.h"
#include "social/board/TeamBoardManager.h"
#include "store/PopupBuyMissingResource.h"
#include "store/Purchaser.h"
#include "store/crates/PopupBonusRewardNotification.h"

namespace vexa {

// A port is an interface through which a lower room asks for something that only a higher room can do. Each of the
// classes below answers what is asked through one port.

class StartUpOfRooms : public StartUp {
public:
    bool IsPlayerKnown() override { return !OrvelHTTPManager::PlayerId().empty(); }

    // The prefix `vexa::` is needed: without it, the name would mean this method, which would then
    // call itself without end.
    void ShowTermsOfService(std::function<void()> onAccept) override { vexa::ShowTermsOfService(std::move(onAccept)); }

    // Success is reported only through the controller of the widget that is put under `root`. If
    // the widget or its controller is missing, `onSuccess` is never called. An error from the
    // controller goes to the log, and the caller isn't told.
    void StartServices(Object& root, std::function<void()> onSuccess) override {
        const Object* services = Instantiate("widgets/services", &root);
        if (auto* controller = services ? services->Get<ServicesController>() : nullptr)
            controller->Initialize(std::move(onSuccess), [](const std::exception& error) { LogError(error.what()); });
    }

    // There is one listener at a time. Clear empties the whole event, so a handler that other code
    // has added to OnVersionCheck goes, too. An empty `listener` just ends the watch; it must not
    // be added, since calling an empty std::function throws.
    void WatchVersion(std::function<void(VersionType)> listener) override {
        Backend::OnVersionCheck.Clear();  // forgets the earlier listener
        if (!listener) return;
        Backend::OnVersionCheck.Add(std::move(listener));
        // When the game has restarted itself without being closed, the player is still logged in. Then nothing else
        // would check the version again.
        if (Backend* backend = Backend::Instance(); backend && backend->HasLoggedIn) backend->FetchProfile({});
    }

    void ShowGameUpdateRequired(VersionType version, std::function<void()> updateAction) override {
        // Holds its own copies of the version and the action, because the race page may run it
        // long after this method has returned.
        auto show = [version, updateAction = std::move(updateAction)] {
            vexa::ShowGameUpdateRequired(version, updateAction);
        };
        StateRaceView* page = StateRaceView::Instance();
        // Only a required update may interrupt the race page. Any other version type waits there
        // until the page is free. Where there is no such page, the popup is shown at once,
        // whatever the type.
        const bool canWait = version != VersionType::UPDATE_REQUIRED;
        if (page && canWait)
            page->WhenFree(std::move(show));
        else
            show();
    }

    void InitializeDisplayedValues() override { UIUpdateManager::Instance().Initialize(); }

    void ClearSceneListeners() override {
        PlayerProgressionManager::Instance().ClearListerners();
        PlayerWalletManager::Instance().ClearListerners();
        UIUpdateManager::Instance().ClearListerners();
    }

    void OnMenuOpened(bool first) override { WelcomeToMenu(first); }
};

class TutorialOfScene : public Tutorial {
public:
    // Leaving is refused only while a stage is running that forbids it. Without a manager or a
    // current stage, the player may leave. The order of the tests matters, as each one guards the
    // pointer that the next one uses.
    bool MayLeave() override {
        const TutorialManager* manager = TutorialManager::Instance();
        return !manager || !manager->CurrentStage() || manager->CurrentStage()->MayBeLeft;
    }

    // Tries only the first stage in the world that stands for `stage`; further ones with the same
    // value are not looked at. False means that there is no manager, no such stage, or that the
    // stage isn't the current one after the attempt.
    bool Trigger(Tutorials stage) override {
        TutorialManager* manager = TutorialManager::Instance();
        if (!manager) return false;
        for (TutorialStage* candidate : World::Instance().FindAll<TutorialStage>()) {
            if (candidate->Tutorial != stage) continue;
            manager->OnStageTrigger(*candidate);  // does nothing when the stage may not start now
            const bool hasStarted = manager->CurrentStage() == candidate;
            return hasStarted;
        }
        return false;
    }

    void SetTutorialFlagsForOldPlayers() override { TutorialManager::SetTutorialFlagsForOldPlayers(); }
};

class ShopOfMenu : public Shop {
public:
    bool OfferMissing(MissingResourceType type, int missing, int needed, std::function<void()> buy) override {
        // Both amounts are plain integers, so the compiler wouldn't notice if they were swapped.
        PopupBuyMissingResourceContent content;
        content.MissingResourceType = type;
        content.MissingResourceAmount = missing;
        content.NeededResourceAmount = needed;
        content.BuyAction = std::move(buy);
        // The way to the shop leads to the gems for every resource type, not just when gems are
        // missing.
        content.ToShopAction = &StateShopView::ShowGems;
        return ShowBuyMissingResource(std::move(content));
    }

    void OfferBonusReward() override {
        // The reward set is put together now, when the offer is made, and not when its turn in the
        // queue comes.
        ShowPopupBonusOffer(DropGenerator().GetBonusOffersRewardSet(), PopupPriority::Queue);
    }

    void ShowOffers() override { StateShopView::ShowOffers(); }
};

class TeamsOfPlayer : public Teams {
public:
    void SendTeamBoardProgress() override { TeamBoardManager::Instance().SendTeamBoardProgress(); }
};

class PurchasesOfStore : public Purchases {
public:
    void Initialize() override { Purchaser::Instance().Initialize(); }
};

// Binds each port to the object that answers there. Two ports are missing here: OwnServer and OwnRelay bind themselves
// to their ports when they are made.
static void BindPorts() {
    // These objects are static because the ports call them long after this function has returned.
    static StartUpOfRooms startUp;
    static RecordedPlayer player;
    static CupCareer career;
    static TutorialOfScene tutorial;
    // The manager takes over the provider, so nothing else here needs to keep it.
    static AdManager ads(std::make_unique<LocalAdProvider>());
    static PurchasesOfStore purchases;
    static ShopOfMenu shop;
    static LootOfMenu loot;
    static RoomPlay rooms;
    static TeamsOfPlayer teams;
    StartUp::Bind(startUp);
    SignedInPlayer::Bind(player);
    Career::Bind(career);
    Tutorial::Bind(tutorial);
    Ads::Bind(ads);
    Purchases::Bind(purchases);
    // Here and for RaceEvents, the shared instance answers the port itself, so no object is made
    // above.
    GameService::Bind(OrvelGameService::Instance());
    Shop::Bind(shop);
    LootScreen::Bind(loot);
    RaceEvents::Bind(RaceEventController::Instance());
    OnlinePlay::Bind(rooms);
    Teams::Bind(teams);
}

// Lets upper rooms act on what happens in lower ones.
static void Listen() {
    TutorialManager::OnStageCompleted.Add([](Tutorials stage) {
        if (stage == Tutorials::ChestOpening)
            Analytics::LogEvent("TUTORIAL_STEP_COMPLETED", {{"TutorialChestOpeningComplete", true}});
    });
    // Runs for each profile that arrives, so the relay's id also follows when another player logs
    // in.
    Backend::OnProfile.Add([](const User& me) { relay::User::Me().Id = me.Id; });
    PlayerProgressionManager::OnUpdated.Add(&ShowLeagueUpdate);
    DailyObjectiveManager::OnDayOver.Add(&PayReachedObjectives);
    // Progression comes first, so that it has been given the loaded record before the two services
    // are started.
    PlayerData::OnLoaded.Add([](PlayerData& loaded, bool) {
        PlayerProgressionManager::Instance().Initialize(loaded.Progression, loaded.RewardTracks);
        OrvelFacebook::Instance().Connect();
        Ostrel::Api::Begin();
    });
    StatsManager::OnInitialized.Add([](StatsManager& stats, const std::shared_ptr<DailyObjectives>& objectives) {
        // While the record of a new player is still being made, there are no objectives yet.
        if (objectives) DailyObjectiveManager::Instance().Initialize(stats, objectives);
        // The team board still points to the former player's statistics, which are gone.
        TeamBoardManager::Instance().DropStatistics();
        // This and the analytics below need only the statistics, so they also run when there are
        // no objectives yet.
        GameServiceProgressionManager::Instance().Initialize(stats);
        // The analytics manager is an object in the world and may be absent, so it is looked up
        // each time.
        if (auto* analytics = World::Instance().FindFirst<TavloAnalyticsManager>()) analytics->Initialize(stats);
    });
}

void ConnectRooms() {
    static bool isConnected = false;
    // The flag is set before the work starts, and exchange returns its old value: false on the
    // first call, true on later ones. Without this, each handler would be added again, and one
    // finished stage would be logged twice.
    if (std::exchange(isConnected, true)) return;
    BindPorts();
    Listen();
}

}  // namespace vexa
