#include "spare/services/PopUpUnlockNotification.h"

#include <gtest/gtest.h>

namespace vexa {

TEST(PopUpUnlockNotification, ListsUnlocksARowEach) {
    auto& manager = Object::Create("Popups").Add<PopUpManager>();
    auto content = std::make_shared<PopUpUnlockNotificationContent>();
    content->RewardData.NewCars = {BaseCar::Pico, BaseCar::Badger};
    content->RewardData.NewThemes = {ThemeInfo::Moon};
    ASSERT_TRUE(manager.Show<PopUpUnlockNotification>(content));
    std::vector<std::string> rows;
    for (auto* row : manager.ActivePopup()->Owner().GetAllInChildren<PopUpUnlockNotificationItem>())
        rows.push_back(row->RewardDescription->Value);
    EXPECT_EQ(rows, (std::vector<std::string>{"Pico", "Badger", "Moon tracks"}));
    World::Instance().Clear();
}

}  // namespace vexa
