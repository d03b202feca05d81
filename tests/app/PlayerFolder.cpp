/*
 * Creates several PlayerFolder objects in one process to stand for several games. While one owns
 * the folder, the next must say that it doesn't, show a notice and leave no preferences there.
 */
#include "app/PlayerFolder.h"

#include <gtest/gtest.h>

#include <optional>

#include "core/popups/PopupNotification.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"

using namespace vexa;

TEST(PlayerFolder, ServesOneGameAtATime) {
    const std::filesystem::path folder = Files::Data();
    // An optional, so that reset() can end the first game in the middle of the test.
    std::optional<PlayerFolder> first(std::in_place);
    EXPECT_TRUE(first->IsOurs());
    {
        const PlayerFolder second;
        ASSERT_FALSE(second.IsOurs());
        Preferences::Set("Left", "by the second");
        second.ShowTrouble();
        for (int i = 0; i < 30; ++i) World::Instance().Frame(1 / 60.0f);
        auto* notice = dynamic_cast<PopupNotification*>(PopUpManager::Instance()->ActivePopup());
        ASSERT_TRUE(notice);
        EXPECT_EQ(notice->inspPopUpTitle->Value, "Skidmoor is already running");
        World::Instance().Clear();
        Preferences::Save();
    }
    EXPECT_FALSE(std::filesystem::exists(folder / "preferences.json")) << "the second game has saved in this folder";
    first.reset();
    EXPECT_TRUE(PlayerFolder().IsOurs());
}

TEST(PlayerFolder, SaysWhenNothingCanBeKept) {
    // Linux lets nobody create folders in /proc, not even root.
    Files::SetData("/proc/skidmoor");
    EXPECT_FALSE(PlayerFolder().IsOurs());
}
