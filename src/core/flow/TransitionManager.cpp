#include "core/flow/TransitionManager.h"

#include <algorithm>

#include "core/ports/Ads.h"
#include "core/sound/SoundManager.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/base/Random.h"
#include "engine/scene/Call.h"
#include "engine/scene/Show.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Animator.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// To change the scene, CloseScene covers the screen, and OpenScene uncovers it when the new scene is there. The cover
// is a curtain: two stripes with an icon, some words and a tip. While the game starts, until `initLoadDone`, the
// initialisation screen covers all instead.

static RegisterComponent<TransitionManager> registered("TransitionManager");
// Tips are the texts "Protips/0" to "Protips/17".
static constexpr int LastProTip = 17;
static constexpr const char* BreakTip = "Protips/0";   // "Back in a moment."
static constexpr const char* TipIcon = "<sprite=10>";  // a light bulb

TransitionManager* TransitionManager::Instance() { return FindTheOne<TransitionManager>(); }

void TransitionManager::SetCenter(std::string_view icon, const std::string& text) {
    inspLoadingImage->Sprite = icon;
    inspLoadingImage->Owner().SetActive(true);
    inspLeagueBGImage->Owner().SetActive(false);
    PrimaryLayer->Tint = DefaultPrimaryColor;
    SecondaryLayer->Tint = DefaultSecondaryColor;
    inspTopText->Value.clear();
    inspCenterText->Value = text;
    inspBottomText->Value.clear();
}

void TransitionManager::SetDefaultTransitionGraphics() {
    SetCenter(inspMenuIcon, Localization::Translate("Menu/TransitionScreen/Default"));
}

void TransitionManager::SetMultiplayerTransitionGraphics() {
    SetCenter(inspMenuIcon, Localization::Translate("Menu/TransitionScreen/To Multiplayer Race"));
}

void TransitionManager::SetLeagueGraphics(const LeagueCurtain& league) {
    inspLoadingImage->Sprite = league.Icon;
    inspLoadingImage->Owner().SetActive(true);
    inspLeagueBGImage->Sprite = league.Background;
    inspLeagueBGImage->Owner().SetActive(!league.Background.empty());
    PrimaryLayer->Tint = league.Primary;
    SecondaryLayer->Tint = league.Secondary;
    inspTopText->Value = league.Name;
    inspCenterText->Value.clear();
    inspBottomText->Value = Localization::Translate("General/Terms/League");
}

static std::string Announce(const char* term) {
    return Localization::Translate(term) + "\n" + Localization::Translate("Menu/TransitionScreen/Incoming");
}

// About half of the curtains show a product, if the store has one. The others show a tip.
void TransitionManager::ShowProductOrTip() {
    Random& random = Random::Shared();
    const bool wantsProduct = random.Range(0, 101) < 50;
    bool showsProduct = false;
    if (TransitionAdManager) {
        if (wantsProduct) showsProduct = Ask<Ads>().FillTransitionAd(*TransitionAdManager.Get());
        TransitionAdManager->SetActive(showsProduct);
    }
    if (!showsProduct) {
        const std::string tip = "Protips/" + std::to_string(random.Range(0, LastProTip + 1));
        inspProTipLabel->Value = TipIcon + Localization::Translate(tip);
    }
    inspProTipLabel->Owner().SetActive(!showsProduct);
}

void TransitionManager::Initialize(SceneTransitions transition, const std::string& leagueId) {
    ShowProductOrTip();
    const bool leadsToRace = transition == SceneTransitions::ToRace;
    // In an unfinished cup, the menu is only a stop on the way to the next race.
    const bool showsLeague = leadsToRace || (transition == SceneTransitions::ToMenu && Ask<Career>().IsCupUnfinished());
    std::optional<LeagueCurtain> league;
    if (showsLeague && !leagueId.empty()) league = Ask<Career>().FindCurtainOfLeague(leagueId);

    switch (transition) {
        case SceneTransitions::ToMultiplayer:
            SetMultiplayerTransitionGraphics();
            break;
        case SceneTransitions::CommercialBreak:
            SetCenter(inspAdIcon, Announce("Menu/TransitionScreen/Ad Break"));
            inspProTipLabel->Value = Localization::Translate(BreakTip);
            break;
        case SceneTransitions::BonusOffer:
            SetCenter(inspBonusOfferIcon, Announce("Menu/TransitionScreen/Bonus Offer"));
            break;
        case SceneTransitions::BundleOffer:
            SetCenter(inspAdIcon, Announce("Menu/TransitionScreen/Bundle Offer"));
            break;
        default:
            if (league)
                SetLeagueGraphics(*league);
            else
                SetDefaultTransitionGraphics();
    }
    if (Place) Place->SetActive(leadsToRace && league && Ask<Career>().ShowNextTrack(*Place));
}

void TransitionManager::CloseScene(std::function<void()> animationFinish, bool initLoadDone) {
    ToggleInteractionLock(true);
    SetCanvasEnabled(true);
    _onAnimationFinish = std::move(animationFinish);
    const auto drawCurtain = [this] { PlayTransitionAnimation(TRANSITION_EXPAND); };
    if (!initLoadDone) {
        // While the game starts, the initialisation screen already covers all.
        TellFinished();
    } else if (inspInitializationScreen->ActiveSelf()) {
        HideInitScreen(drawCurtain);  // the curtain takes over from the initialisation screen
    } else {
        drawCurtain();
    }
}

void TransitionManager::OpenScene(std::function<void()> animationFinish, bool initLoadDone) {
    _onAnimationFinish = std::move(animationFinish);
    ShowLoadingMask(false);
    if (initLoadDone)
        PlayTransitionAnimation(TRANSITION_CLOSE);  // takes the curtain away, in spite of its name
    else
        HideInitScreen(_onAnimationFinish);  // MainController then hides the canvas, which ends the interaction lock
}

void TransitionManager::ShowInitScreen() {
    ShowLoadingMask(false);
    for (Object* shown : {inspInitializationScreen.Get(), &inspInitLoadingBar->Owner()}) {
        auto& group = shown->GetOrAdd<CanvasGroup>();
        Tween::KillAll(&group);
        group.Alpha = 1;
    }
    inspInitializationScreen->SetActive(true);
}

void TransitionManager::HideInitScreen(std::function<void()> onFadeFinish) {
    // The main scene shows the same picture as the initialisation screen: there, only the bar fades.
    const bool isPictureBelow = World::Instance().SceneName() == Gval::MainSceneName;
    Object& fading = isPictureBelow ? inspInitLoadingBar->Owner() : *inspInitializationScreen;
    Fade(fading.GetOrAdd<CanvasGroup>(), 0, InitializationScreenFadeSpeed)
        .OnComplete([this, onFadeFinish = std::move(onFadeFinish)] {
            ShowLoadingMask(false);
            inspInitializationScreen->SetActive(false);
            if (onFadeFinish)
                onFadeFinish();
            else
                TellFinished();  // no caller needs this yet: all pass a function
        });
}

void TransitionManager::SetProgressBarFill(float fill) { inspInitLoadingBar->SetProgressionInstant(fill); }

// `Mask` lies over the scene, and takes the touches that were meant for it.
void TransitionManager::ToggleInteractionLock(bool isLocked) { Mask->TouchTarget = isLocked; }

// The loading mask takes no touches. It only says on the curtain that something is loading.
void TransitionManager::ShowLoadingMask(bool on) { inspLoadingMask->SetActive(on); }

void TransitionManager::PlayTransitionAnimation(std::string_view key) {
    if (key != TRANSITION_EMPTY) SoundManager::PlayUISoundWithDuplicates("UI_main_swp_screenswipe");
    Animator->Play(key);
}

void TransitionManager::OnTransitionExpandFinished() {
    constexpr float SeenFor = 0.5f;  // seconds: else the curtain would flash by when a scene loads at once
    After(SeenFor, [this] { TellFinished(); });
}

void TransitionManager::OnTransitionClosedFinished() {
    ToggleInteractionLock(false);
    TellFinished();
}

// `_onAnimationFinish` may change the scene again: CloseScene then replaces it while it runs. So a copy is called.
void TransitionManager::TellFinished() {
    const auto onFinish = _onAnimationFinish;
    if (onFinish) onFinish();
}

void TransitionManager::SetCanvasEnabled(bool enabled) {
    if (auto* canvas = Owner().GetInChildren<Canvas>(InactiveToo)) canvas->SetEnabled(enabled);
}

bool TransitionManager::IsCovering() const {
    const auto* canvas = Owner().GetInChildren<Canvas>(InactiveToo);
    return canvas && canvas->Enabled();
}

// `--show curtain/ToRace` draws that curtain over an empty scene. The names stand in the order of SceneTransitions.
static constexpr std::string_view Kinds[] = {"Default",         "ToMenu",     "ToRace",     "ToMultiplayer",
                                             "CommercialBreak", "BonusOffer", "BundleOffer"};
static RegisterShow curtains("curtain", [](std::string_view name) {
    const auto kind = std::ranges::find(Kinds, name);
    const Object* made = kind == std::end(Kinds) ? nullptr : Instantiate("widgets/transition");
    if (!made) return false;
    auto* curtain = made->Get<TransitionManager>();
    curtain->inspInitializationScreen->SetActive(false);
    curtain->Initialize(static_cast<SceneTransitions>(kind - std::begin(Kinds)));
    constexpr bool initLoadDone = true;
    curtain->CloseScene([] {}, initLoadDone);
    return true;
});

}  // namespace vexa
