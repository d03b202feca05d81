#include "backend/ServerNotice.h"

#include <gtest/gtest.h>

#include "core/values/Gval.h"
#include "engine/base/Application.h"

using namespace vexa;

TEST(ServerNotice, IsTakenBackOnlyWhenItLetsThePlayerGoOn) {
    Application::SetHeadless(true);
    World::Instance().LoadScene(std::string(Gval::MenuSceneName));
    World::Instance().Frame(0.02f);
    PopUpManager& popups = *PopUpManager::Instance();
    popups.ForceCloseAll();
    ServerNotice notice(popups);
    notice.TellLost(ServerErrorType::TIMEOUT);
    notice.OnFrame();  // opens the notice
    ASSERT_TRUE(popups.ActivePopup());
    notice.TakeBack();
    EXPECT_FALSE(popups.ActivePopup());
    EXPECT_FALSE(notice.IsOpen());

    notice.TellRefusal({.ErrorType = ServerErrorType::LOGIN});  // opens the notice at once, without OnFrame
    notice.TakeBack();
    EXPECT_TRUE(popups.ActivePopup()) << "without a login the player can't go on";
    World::Instance().Clear();
}
