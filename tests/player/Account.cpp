#include "tests/player/Account.h"

using namespace vexa;

TEST_F(Account, KeepsTheRecordOverRestarts) {
    AccountGame game(Folder);
    game.StartServer();
    ASSERT_TRUE(game.LogIn());
    const std::string id = PlayerData::Self->Profile.Id;
    const auto cars = PlayerData::Self->Inventory.CarDatas.size();
    EXPECT_GT(cars, 0u);
    const int coins = PlayerWalletManager::Instance().GetMoneyById("SC").Amount;

    PlayerWalletManager::Instance().IncrementBy("SC", 50, true);
    PlayerData::Self->Inventory.AddMultipleCards({std::make_shared<InventoryCarData>("v_ral#1", 3)}, true);
    PlayerData::Self->UpdatePlayerInformation("Ann Lee", "", "FI");
    ServicesController::PlayerDataService().UpdatePlayerPublicInformation(PlayerData::Self);
    game.End();
    game.StartServer();

    ASSERT_TRUE(game.LogIn());
    EXPECT_EQ(PlayerData::Self->Profile.Id, id);
    EXPECT_EQ(PlayerData::Self->Profile.Name, "Ann Lee");
    EXPECT_EQ(PlayerData::Self->Profile.CountryCode, "FI");
    EXPECT_EQ(PlayerWalletManager::Instance().GetMoneyById("SC").Amount, coins + 50);
    EXPECT_EQ(PlayerData::Self->Inventory.CarDatas.size(), cars + 1);
    EXPECT_TRUE(PlayerData::Self->Inventory.HasCard("v_ral#1"));
}
