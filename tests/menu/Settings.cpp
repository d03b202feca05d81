#include <gtest/gtest.h>

#include "core/popups/PopUpManager.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/Text.h"
#include "menu/main/PopupSettings.h"
#include "tests/player/SignedIn.h"
#include "vehicle/camera/CameraChoice.h"
#include "vehicle/input/Drv_MobileButtons.h"

namespace vexa {
namespace {

class Settings : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        Popups = &Object::Create("Popups");
        Popups->Add<PopUpManager>();
        ShowPopupSettings();
        Run(0.5f);
    }
    void TearDown() override {
        SignedIn::TearDown();
        Input::Clear();
    }
    static void Run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
    }
    Object& Find(const std::string& path) {
        if (Object* found = Popups->Find("Settings/Frame/Content/" + path)) return *found;
        throw std::runtime_error("There is no " + path);
    }
    void Tap(const std::string& path) {
        Canvas::LayOutNow();
        Input::AddTap(Find(path).Get<Rect>()->ScreenRectangle().Center());
        Run(0.1f);
    }

    Object* Popups = nullptr;
};

TEST_F(Settings, SteeringAndCameraAreKeptForTheNextRace) {
    const float usual = CameraChoice::DistanceFactor();
    Tap("Views/Settings/Choices/Steering/Choices/Wheel");
    Tap("Views/Settings/Choices/Camera/Choices/Far");
    EXPECT_GT(CameraChoice::DistanceFactor(), usual);

    Object& buttons = *Instantiate("widgets/driving-buttons");
    EXPECT_TRUE(buttons.Find("Wheel")->IsActive());
    EXPECT_FALSE(buttons.Find("Left")->IsActive());
    buttons.DestroyNow();

    Tap("Views/Settings/Choices/Steering/Choices/Buttons");
    Object& again = *Instantiate("widgets/driving-buttons");
    EXPECT_FALSE(again.Find("Wheel")->IsActive());
    EXPECT_TRUE(again.Find("Left")->IsActive());
}

TEST_F(Settings, TheLanguagesGoRoundAndTheChosenOneIsKept) {
    const std::size_t count = Localization::Languages().size();
    ASSERT_GE(count, 2u);
    ASSERT_EQ(Localization::Language(), "en");
    const std::string english = Localization::Translate("General/Rarity/Rare");
    Tap("Views/Settings/Choices/Language/Choices/Next");
    EXPECT_EQ(Preferences::GetString("LanguageCode"), Localization::Language());
    EXPECT_NE(Localization::Translate("General/Rarity/Rare"), english);
    EXPECT_TRUE(
        Find("Message").Get<Text>()->Value.starts_with(Localization::Translate("Popup/Settings/Client Version")));
    for (std::size_t i = 1; i < count; ++i) Tap("Views/Settings/Choices/Language/Choices/Next");
    EXPECT_EQ(Localization::Language(), "en");
    Tap("Views/Settings/Choices/Language/Choices/Previous");
    EXPECT_NE(Localization::Language(), "en");
    Localization::SetLanguage("en");
}

TEST_F(Settings, AMailToTheSupportNamesThePlayerAndSurvivesMailPrograms) {
    const std::string mail = PopupSettings::SupportMail("a b&c", /*isVip=*/true);
    EXPECT_EQ(mail.find_first_of(" +\n"), std::string::npos) << "Some mail programs misread these signs.";
    EXPECT_NE(mail.find("%5BVIP%5D"), std::string::npos);
    EXPECT_NE(mail.find("AccountId%3A%20a%20b%26c&body="), std::string::npos);
}

TEST(SteeringWheel, FollowsTheFingerThatTookItAndSwingsBack) {
    World::Instance().Clear();
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    Object& object = Object::Create("Wheel", &canvas);
    object.Add<Rect>().Size = {200, 200};
    auto& wheel = object.Add<Drv_SteeringWheel>();
    World::Instance().Frame(0.02f);
    const Vector2 middle = object.Get<Rect>()->ToScreen({});
    const auto held = [&](Vector2 start, float aside) {
        const Touch touch{.Phase = TouchPhase::Moved, .Position = start + Vector2{aside, 0}, .Start = start};
        return wheel.Steer({&touch, 1});
    };
    EXPECT_FLOAT_EQ(held(middle, 0), 0);
    const float little = held(middle, 20);
    EXPECT_GT(little, 0);
    EXPECT_LT(little, 1);
    EXPECT_FLOAT_EQ(held(middle, -2000), -1);
    EXPECT_TRUE(wheel.IsHeld());
    EXPECT_GT(wheel.Steer({}), -1) << "The finger has let go, and the wheel swings back.";
    for (int step = 0; step < 50; ++step) wheel.Steer({});
    EXPECT_FLOAT_EQ(wheel.Steer({}), 0);
    EXPECT_FLOAT_EQ(held(middle + Vector2{2000, 0}, 50), 0) << "This finger went down beside the wheel.";
}

}  // namespace
}  // namespace vexa
