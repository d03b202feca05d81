#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/UseEngine.h"
#include "core/popups/QuietScreen.h"
#include "core/ports/Career.h"

namespace engine {
class Animator;
class Canvas;
class Image;
class Text;
}  // namespace engine

namespace vexa {

class ProgressBar;

// Which curtain covers the change of scenes.
enum class SceneTransitions {
    Default = 0,
    ToMenu = 1,
    ToRace = 2,
    ToMultiplayer = 3,
    CommercialBreak = 4,
    BonusOffer = 5,
    BundleOffer = 6,
};

// Covers the screen while scenes change: the initialisation screen at the start, later the curtain, and a
// mask that keeps touches from what lies below.
class TransitionManager : public Component, public QuietScreen {
public:
    // The curtain's animations. CloseScene plays "Expand", and OpenScene plays "Close".
    static constexpr std::string_view TRANSITION_CLOSE = "Close";    // takes the curtain away, in spite of its name
    static constexpr std::string_view TRANSITION_EXPAND = "Expand";  // draws the curtain over the screen
    static constexpr std::string_view TRANSITION_EMPTY = "Empty";    // no curtain

    Ref<Object> inspInitializationScreen;
    float InitializationScreenFadeSpeed = 0.75f;  // in truth the seconds that the fade takes
    Ref<Object> inspLoadingMask;                  // says on the drawn curtain that something is loading
    Ref<Text> inspProTipLabel;
    Ref<Object> TransitionAdManager;  // panel with a product of the game's store
    Ref<Object> Place;                // panel below the league's badge that shows where the next race is driven
    Ref<ProgressBar> inspInitLoadingBar;
    Ref<Image> Mask;  // takes the touches while ToggleInteractionLock is on
    Ref<engine::Animator> Animator;
    Ref<Image> inspLoadingImage;
    Ref<Image> inspLeagueBGImage;
    Ref<Text> inspTopText;
    Ref<Text> inspCenterText;
    Ref<Text> inspBottomText;
    // The curtain's two stripes. They wear a league's colours, or else the defaults.
    Ref<Image> PrimaryLayer;
    Ref<Image> SecondaryLayer;
    Color DefaultPrimaryColor;
    Color DefaultSecondaryColor;
    std::string inspMenuIcon, inspAdIcon, inspBonusOfferIcon;  // sprites

    // Null before the main scene is loaded.
    static TransitionManager* Instance();

    // Prepares the curtain for what comes.
    void Initialize(SceneTransitions transition, const std::string& leagueId = "");
    // CloseScene covers the screen before the scene changes. OpenScene uncovers it when the new scene is there. Each of
    // them calls its `animationFinish` afterwards.
    //
    // `initLoadDone` is false while the game starts. Then the initialisation screen covers all, and the curtain isn't
    // used.
    void CloseScene(std::function<void()> animationFinish, bool initLoadDone);
    void OpenScene(std::function<void()> animationFinish, bool initLoadDone);

    void ShowInitScreen();
    // Without `onFadeFinish`, it calls the function that the latest CloseScene or OpenScene was given.
    void HideInitScreen(std::function<void()> onFadeFinish = {});
    void SetProgressBarFill(float fill);
    // While the lock is on, no touch reaches the scene.
    void ToggleInteractionLock(bool isLocked);
    void ShowLoadingMask(bool on);
    void PlayTransitionAnimation(std::string_view key);
    // The curtain's animation calls these two: see TransitionAnimationEvents.
    void OnTransitionExpandFinished();
    void OnTransitionClosedFinished();
    void SetDefaultTransitionGraphics();
    void SetMultiplayerTransitionGraphics();
    void SetCanvasEnabled(bool enabled);
    // True while something lies over the whole scene: nobody sees what happens there.
    bool IsCovering() const;
    // While this is true, messages to the player wait.
    bool WantsQuiet() const override { return IsCovering(); }

    static void Describe(auto& type) {
        using T = TransitionManager;
        type.Field("inspInitializationScreen", &T::inspInitializationScreen);
        type.Field("InitializationScreenFadeSpeed", &T::InitializationScreenFadeSpeed);
        type.Field("inspLoadingMask", &T::inspLoadingMask);
        type.Field("inspProTipLabel", &T::inspProTipLabel);
        type.Field("TransitionAdManager", &T::TransitionAdManager);
        type.Field("Place", &T::Place);
        type.Field("inspInitLoadingBar", &T::inspInitLoadingBar);
        type.Field("Mask", &T::Mask);
        type.Field("Animator", &T::Animator);
        type.Field("inspLoadingImage", &T::inspLoadingImage);
        type.Field("inspLeagueBGImage", &T::inspLeagueBGImage);
        type.Field("inspTopText", &T::inspTopText);
        type.Field("inspCenterText", &T::inspCenterText);
        type.Field("inspBottomText", &T::inspBottomText);
        type.Field("PrimaryLayer", &T::PrimaryLayer);
        type.Field("SecondaryLayer", &T::SecondaryLayer);
        type.Field("DefaultPrimaryColor", &T::DefaultPrimaryColor);
        type.Field("DefaultSecondaryColor", &T::DefaultSecondaryColor);
        type.Field("inspMenuIcon", &T::inspMenuIcon);
        type.Field("inspAdIcon", &T::inspAdIcon);
        type.Field("inspBonusOfferIcon", &T::inspBonusOfferIcon);
    }

private:
    void SetCenter(std::string_view icon, const std::string& text);
    void ShowProductOrTip();
    void SetLeagueGraphics(const LeagueCurtain& league);
    void TellFinished();

    std::function<void()> _onAnimationFinish;  // called when the screen is covered or uncovered
};

}  // namespace vexa
