/*
 * Carries out what the buttons of the developer's panel do to the player's record, the game's
 * clock and the debug displays. A table ties names such as "DebugPanel.Coins" to functions made
 * from Press, which find the panel among the parents of the calling object, run one of its methods
 * and then save the player. The methods work on PlayerData::Self directly or through the managers,
 * so they need a player in place. Closing the panel refreshes the menu.
 */
#include "debug/DebugPanel.h"

#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/ScreenDebugMessages.h"
#include "engine/base/Files.h"
#include "engine/graphics/effects/DebugLines.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "menu/main/MainScreenTopPanel.h"
#include "menu/main/StateMainScreenViewBase.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/UIUpdateManager.h"
#include "player/saving/ServicesController.h"
#include "progression/PlayerProgressionManager.h"

namespace vexa {

static RegisterComponent<DebugPanel> registered("DebugPanel");

// Calls a button's method with the amounts that the button stands for, and saves what it has changed.
template <auto Method, int... Amount>
static void Press(Object& from) {
    (from.GetInParents<DebugPanel>()->*Method)(Amount...);
    // Self is read after the method has run, so if the method has put another player in its place,
    // that one is saved. The save also follows buttons such as Lines, which leave the record
    // alone.
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

// Makes the call of each button known, as RegisterCall does for a single one.
static const bool buttons = [] {
    using D = DebugPanel;
    // The amounts are template arguments, so each entry is a plain function pointer with its
    // amount built in. Hour and Day count in minutes: 60, and 24 * 60 = 1440.
    const std::pair<const char*, void (*)(Object&)> calls[] = {
        {"Coins", Press<&D::OnAddSoftCurrencyClicked, 10000>},
        {"Gems", Press<&D::OnAddHardCurrencyClicked, 1000>},
        {"Trophies", Press<&D::OnAddTrophiesClick, 100>},
        {"Medals", Press<&D::OnAddMedalsClicked, 10>},
        {"Parts", Press<&D::OnAddAllPartsClicked>},
        {"Cars", Press<&D::OnAddAllCarsClicked>},
        {"Colors", Press<&D::OnAddAllColorsClicked>},
        {"SplatMaps", Press<&D::OnAddAllSplatMapsClicked>},
        {"Hour", Press<&D::OnTimeOffsetAdded, 60>},
        {"Day", Press<&D::OnTimeOffsetAdded, 1440>},
        {"Now", Press<&D::OnTimeOffsetReset>},
        {"NoMoney", Press<&D::OnCurrenciesReset>},
        {"CareerPath", Press<&D::OnCareerPathReset>},
        {"LoginTrack", Press<&D::OnLoginTrackReset>},
        {"DailyTrack", Press<&D::OnDailyTrackReset>},
        {"Vip", Press<&D::OnResetVip>},
        {"NewPlayer", Press<&D::OnResetAll>},
        {"Toggle", Press<&D::Toggle>},
        {"Lines", Press<&D::OnToggleLines>},
        {"Messages", Press<&D::OnToggleMessages>},
    };
    // The table is gone once this initialiser returns. Each call therefore captures its pointer by
    // value.
    for (const auto& [name, press] : calls)
        AddCall("DebugPanel." + std::string(name), [press](Object& from) {
            // Press uses the result of the same search unchecked, so this test has to come first.
            if (!from.GetInParents<DebugPanel>()) return false;  // the log then says that the panel is missing
            press(from);
            return true;
        });
    // The value has no meaning of its own; it lets the lambda run as the initialiser of a
    // constant.
    return true;
}();

// The league that gets the trophies and medals of the buttons.
static const std::string FirstLeague(Constants::LEAGUE_STREET);
// How many cards of each part and each car a press gives.
static constexpr int Plenty = 1000000;

void DebugPanel::OnEnabled() {
    // The base gives this page the back key, so it must still be called from here.
    DeveloperPage::OnEnabled();
    UpdateTimeOffsetDisplay();
}

void DebugPanel::OnAddSoftCurrencyClicked(int amount) {
    // SaveLater suits these calls because Press saves once the method is done.
    PlayerWalletManager::Instance().IncrementBy("SC", amount, SaveLater);
}
void DebugPanel::OnAddHardCurrencyClicked(int amount) {
    PlayerWalletManager::Instance().IncrementBy("HC", amount, SaveLater);
}
void DebugPanel::OnAddTrophiesClick(int amount) {
    PlayerProgressionManager::Instance().IncrementTrophies(FirstLeague, amount);
}
void DebugPanel::OnAddMedalsClicked(int amount) {
    constexpr const char* NoCar = "";
    PlayerProgressionManager::Instance().IncrementMedals(FirstLeague, amount, NoCar);
}

void DebugPanel::OnAddAllPartsClicked() {
    for (const CarPartAssetData* part : MasterCatalog::AllParts())
        PlayerData::Self->Inventory.AddCard(std::make_shared<InventoryPartData>(part->Id, Plenty));
}

void DebugPanel::OnAddAllCarsClicked() {
    for (const CarValues* car : MasterCatalog::AllCars())
        PlayerData::Self->Inventory.AddCard(std::make_shared<InventoryCarData>(car->Id, Plenty));
}

void DebugPanel::OnAddAllColorsClicked() {
    // Factory colours are passed over. A colour is given with an amount of 1, not Plenty.
    for (const auto& color : MasterCatalog::CustomizationCatalog().AllColors)
        if (!color.IsFactory)
            PlayerData::Self->Inventory.AddCard(std::make_shared<InventoryCustomizationData>(color.Id, 1));
}

void DebugPanel::OnAddAllSplatMapsClicked() {
    // While asset bundles are off, the button adds nothing and the manager isn't asked for its
    // skins.
    if (!Gval::assetBundlesEnabled) return;
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        if (!skin.IsFactory) PlayerData::Self->Inventory.AddCard(std::make_shared<InventoryCustomizationData>(id, 1));
}

void DebugPanel::OnTimeOffsetAdded(int minutes) {
    // From minutes to seconds: the Hour button skips 60 * 60 = 3600, the Day button 86400.
    TimeUtils::SkipTime(minutes * 60);
    UpdateTimeOffsetDisplay();
}

void DebugPanel::OnTimeOffsetReset() {
    TimeUtils::timeOffset = 0;
    UpdateTimeOffsetDisplay();
}

void DebugPanel::UpdateTimeOffsetDisplay() {
    // The label may be unset, and the clock still works then. The offset is in seconds, so 86400
    // is shown as 1440 minutes.
    if (TimeOffsetDisplay)
        TimeOffsetDisplay->Value = "TimeOffset\n" + std::to_string(TimeUtils::timeOffset / 60) + " min";
}

void DebugPanel::OnCurrenciesReset() {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    // Takes away exactly what is there, through the wallet: a balance of 350 is lowered by 350. A
    // balance of 0 or less is left as it is.
    for (const char* id : {"HC", "SC"})
        if (const int balance = wallet.GetCurrencyById(id).Amount; balance > 0)
            wallet.DecrementBy(id, balance, SaveLater);
}

void DebugPanel::OnCareerPathReset() { PlayerData::Self->RewardTracks->InitializeCareerTrack(); }
void DebugPanel::OnLoginTrackReset() { PlayerData::Self->RewardTracks->InitializeLoginTrack(); }

void DebugPanel::OnDailyTrackReset() {
    const auto& tracks = PlayerData::Self->RewardTracks->DailyRewardTracks;
    // Before the first track is made there is nothing to reset, and front() needs at least one
    // element.
    if (tracks.empty()) return;
    // Each league has a track of its own, which is made when it is first needed. Only the track that was made first is
    // reset.
    RewardTrackProgressData& progress = tracks.front()->ProgressData;
    progress.ProgressAmount = 0;
    progress.ClaimedRewardIndex = -1;  // no reward is claimed
    progress.ResetTime = -1;           // no end is set
}

void DebugPanel::OnResetAll() {
    PlayerData fresh;
    FromJson(Files::ReadJson(Files::Content() / (DefaultNewPlayer + ".json")), fresh);
    // A reference into the current player, so what is to be kept must be copied before SetPlayer
    // puts another in place. Everything in the profile that isn't copied below comes from the
    // default record.
    const auto& old = PlayerData::Self->Profile;
    fresh.Profile.Id = old.Id;
    fresh.Profile.Name = old.Name;
    fresh.Profile.Avatar = old.Avatar;
    fresh.Profile.CountryCode = old.CountryCode;
    fresh.Profile.ShortId = old.ShortId;
    // The fresh data is turned into a record and parsed again, so the player that is set comes
    // from the parser and not from this local object.
    PlayerDTO record = PlayerDataParser().CompressPlayerData(fresh);
    // A new player's record lacks many parts. In a record that isn't marked as new, they would be reported as lost.
    record.NewPlayer = true;
    // The account is carried over on the record itself, not through the profile.
    record.Account = PlayerData::Self->Account;
    const auto player = ServicesController::PlayerDataService().ParsePlayerData(record);
    // Leaves before SetPlayer, so the current player stays when parsing fails.
    if (!player) return LogError("The new player's record can't be read");
    ServicesController::Instance()->SetPlayer(player);
    UIUpdateManager::Instance().Initialize();
}

void DebugPanel::OnToggleLines() { DebugLines::AreShown = !DebugLines::AreShown; }
void DebugPanel::OnToggleMessages() { ScreenDebugMessages::AreShown = !ScreenDebugMessages::AreShown; }

void DebugPanel::OnResetVip() { PlayerData::Self->Profile.IsVIP = false; }

void DebugPanel::Toggle() {
    // Closes through Close() and not by hiding the owner, since the menu would otherwise keep
    // showing the old values.
    if (Owner().ActiveSelf())
        Close();
    else
        Owner().SetActive(true);
}

void DebugPanel::Close() {
    // The page is hidden first, then the menu is refreshed. Where a scene has no such bars or
    // pages, the loops do nothing.
    DeveloperPage::Close();
    for (MainScreenTopPanel* bar : World::Instance().FindAll<MainScreenTopPanel>()) bar->Refresh();
    for (StateMainScreenViewBase* page : World::Instance().FindAll<StateMainScreenViewBase>()) page->Refresh();
}

}  // namespace vexa
