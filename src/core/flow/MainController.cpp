#include "core/flow/MainController.h"

#include <iterator>
#include <stdexcept>

#include "core/flow/StartTrouble.h"
#include "core/popups/PopupNotification.h"
#include "core/ports/Ads.h"
#include "core/ports/Career.h"
#include "core/ports/Tutorial.h"
#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/OrvelDebug.h"
#include "core/values/Settings.h"
#include "core/values/TheOne.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/graphics/Renderer.h"
#include "engine/sound/AudioListener.h"

// While the game starts, the initialisation screen covers all, until the first scene is open. Later scenes change
// behind a curtain. The TransitionManager shows both.
namespace vexa {

static RegisterComponent<MainController> registered("MainController");

MainController* MainController::Instance() { return FindTheOne<MainController>(); }

EventManager& MainController::GlobalEventManager() {
    if (!_globalEventManager) _globalEventManager = &FindOrAddEventManager(Owner(), Name());
    return *_globalEventManager.Get();
}

BaseController* MainController::CurrentController() {
    if (!_currentController) _currentController = World::Instance().FindFirst<BaseController>();
    return _currentController;
}

void MainController::OnCreated() {
    Owner().Persist();
    Application::SetTargetFrameRate(Settings::HIGHFRAMERATE.IsOn() ? 60 : 30);
    const std::string language(Preferences::GetString(Constants::PLAYER_PREFS_LANGUAGE_CODE));
    if (!language.empty()) Localization::SetLanguage(language);
    OrvelDebug::Initialize(!EnvironmentSettings::Active().IsProduction);
}

void MainController::OnStart() {
    TransitionManager->ShowInitScreen();
    TransitionManager->SetProgressBarFill(0.33f);
    if (Ask<StartUp>().IsPlayerKnown()) {
        InitializeServices();
        return;
    }
    // A new player sees the initialisation screen for a moment, and then reads the terms.
    After(0.2f, [this] {
        TransitionManager->ToggleInteractionLock(false);
        TransitionManager->HideInitScreen(
            [this] { Ask<StartUp>().ShowTermsOfService([this] { InitializeServices(); }); });
    });
}

void MainController::InitializeServices() {
    TransitionManager->ShowInitScreen();
    TransitionManager->ToggleInteractionLock(true);
    Ref<MainController> self = this;
    Ask<StartUp>().WatchVersion([self](VersionType version) {
        if (self) self->TakeVersionAnswer(version);
    });
    Ask<StartUp>().StartServices(Owner(), [self] {
        if (self) self->OnServicesStarted();
    });
}

void MainController::OnServicesStarted() {
    Ask<Tutorial>().SetTutorialFlagsForOldPlayers();
    TransitionManager->SetProgressBarFill(0.66f);
    Start(OrShowTrouble(OpenFirstScene()));
    Ask<Ads>().Initialize();
}

Routine MainController::OpenFirstScene() {
    Ask<Career>().Initialize(std::string(Constants::LEAGUE_STREET));
    Ask<StartUp>().InitializeDisplayedValues();
    TransitionManager->SetProgressBarFill(1);
    if (Ask<Career>().IsTutorialCupComplete()) {
        SwitchToMenuScene();
        co_return;
    }
    // The first thing that a new player sees is a race.
    co_await Until([] { return Ask<Career>().IsInitialized(); });
    Ask<Career>().LaunchRace();
    _usesCurtain = true;  // a race closes and opens the curtain even when it is the first scene
    SwitchToRaceScene(Ask<Career>().ActiveLeague());
}

void MainController::TakeVersionAnswer(VersionType versionType) {
    Ask<StartUp>().WatchVersion({});  // one answer is enough
    _update = versionType;
    TellOfUpdate();
}

// The player is told of a required update in each scene, and of an optional update only once, in the menu.
void MainController::TellOfUpdate() {
    if (_update == VersionType::UP_TO_DATE) return;
    const bool isRequired = _update == VersionType::UPDATE_REQUIRED;
    if (!isRequired && World::Instance().SceneName() != Gval::MenuSceneName) return;
    Ask<StartUp>().ShowGameUpdateRequired(_update, [] { Application::OpenUrl(std::string(Constants::STORE_PAGE)); });
    if (!isRequired) _update = VersionType::UP_TO_DATE;
}

static bool IsRace(std::string_view scene) { return scene == Gval::RaceSceneName || scene == Gval::QuickRaceSceneName; }

bool MainController::IsRacing() { return IsRace(World::Instance().SceneName()); }

void MainController::SwitchBehindCurtain(std::string_view sceneName) {
    Ref<MainController> self = this;
    const auto covered = [self, scene = std::string(sceneName)] {
        if (!self) return;
        if (IsRace(scene)) SoundManager::StartRaceMusic();
        if (scene == Gval::MenuSceneName) self->TransitionManager->SetProgressBarFill(1);
        self->Start(self->OrShowTrouble(self->SwitchToSceneRoutine(scene)));
    };
    // GuestRace opens a race without OpenFirstScene, so `_usesCurtain` may still be false before a race.
    const bool closesCurtain = _usesCurtain || IsRace(sceneName);
    TransitionManager->CloseScene(covered, closesCurtain);
}

void MainController::SwitchToRaceScene(const std::string& raceLeague) {
    TransitionManager->Initialize(SceneTransitions::ToRace, raceLeague);
    SwitchBehindCurtain(Gval::RaceSceneName);
}

void MainController::SwitchToQuickRaceScene() {
    TransitionManager->Initialize(SceneTransitions::ToMultiplayer);
    SwitchBehindCurtain(Gval::QuickRaceSceneName);
}

// For these two scenes the curtain has no look of its own: it keeps the last one.
void MainController::SwitchToTrackEditorScene() { SwitchBehindCurtain(Gval::TrackEditorSceneName); }

void MainController::SwitchToSandboxScene() { SwitchBehindCurtain(Gval::SandboxSceneName); }

void MainController::SwitchToMenuScene(const std::string& raceLeague, SceneTransitions transitionType) {
    const std::string& active = World::Instance().SceneName();
    if (active == Gval::MenuSceneName) {
        LogWarning("Tried to load MenuScene twice (non-fatal, but shouldn't be happening)");
        return;
    }
    if (active == Gval::PreLoaderSceneName) {
        LogError("Tried to load MenuScene while PreLoader was active (another load in progress?)");
        return;
    }
    TransitionManager->Initialize(transitionType, raceLeague);
    SwitchBehindCurtain(Gval::MenuSceneName);
}

static Routine Load(std::string sceneName) {
    const auto isLoaded = std::make_shared<bool>(false);
    World::Instance().LoadScene(std::move(sceneName), [isLoaded] { *isLoaded = true; });
    co_await Until([isLoaded] { return *isLoaded; });
}

// Runs while the screen is covered. After each SetHidden(true) the renderer draws the scene once, a little in each
// frame, so that the curtain opens without a hitch.
Routine MainController::SwitchToSceneRoutine(std::string sceneName) {
    Renderer::SetHidden(true);
    PreviousScene = World::Instance().SceneName();
    Ask<StartUp>().ClearSceneListeners();
    // An empty scene comes in between, so that the old scene is gone before the new one takes its memory.
    co_await Load(std::string(Gval::PreLoaderSceneName));
    co_await Load(sceneName);

    _currentController = World::Instance().FindFirst<BaseController>();
    if (!_currentController) throw std::runtime_error(sceneName + " has no controller");
    Renderer::SetHidden(true);
    const bool isWindowSeen = !Renderer::IsReady();  // in a hidden window the renderer is ready at once
    // Prepare spreads a part of Initialize's work over several frames, so that the curtain goes on moving.
    if (isWindowSeen) co_await _currentController->Prepare(*this);
    _currentController->Initialize(*this);
    Renderer::SetHidden(true);  // Initialize may have moved the cameras
    if (!Renderer::IsReady()) co_await Until(&Renderer::IsReady);
    Renderer::SetHidden(false);

    if (!_usesCurtain)
        TransitionManager->SetProgressBarFill(1);
    else if (sceneName == Gval::MenuSceneName)
        co_await Ask<Ads>().ShowInterstitial();

    Ref<MainController> self = this;
    const auto opened = [self, sceneName] {
        if (self) self->OnSceneOpened(sceneName);
    };
    TransitionManager->OpenScene(opened, _usesCurtain);
}

// When a step fails, a message lies on the curtain, which stays closed over the half-made scene.
Routine MainController::OrShowTrouble(Routine steps) {
    try {
        co_await std::move(steps);
    } catch (const std::exception& failure) {
        LogError(std::string("This part of the game can't open: ") + failure.what());
        ShowTrouble();
    }
}

void MainController::ShowTrouble() {
    SoundManager::StopAll();
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate("Popup/Scene/Trouble Title");
    content.Message = Localization::Translate("Popup/Scene/Trouble Description");
    const bool hasWayBack = World::Instance().SceneName() != Gval::MenuSceneName;
    content.AcknowledgementAction = [this, hasWayBack] {
        if (!hasWayBack) return CloseApplication();
        Start(OrShowTrouble(SwitchToSceneRoutine(std::string(Gval::MenuSceneName))));
    };
    if (!ShowPopupNotification(std::move(content), PopupPriority::Error)) CloseApplication();
}

void MainController::OnSceneOpened(const std::string& sceneName) {
    TransitionManager->SetCanvasEnabled(false);
    if (sceneName == Gval::MenuSceneName) {
        const bool isFirstScene = !_usesCurtain;
        if (isFirstScene) Log("StartUpTime:Curtains: " + std::to_string(Time::UnscaledNow()));
        Ask<StartUp>().OnMenuOpened(isFirstScene);
    }
    _usesCurtain = true;
    TellOfUpdate();
}

void MainController::LoadMainScene() {
    World::Instance().LoadScene(std::string(Gval::MainSceneName), [] {
        MainController* const started = Instance();
        if (started && started->TransitionManager) return;
        LogError("The scene " + std::string(Gval::MainSceneName) +
                 " has no MainController with a TransitionManager: nothing can start the game");
        if (started) started->Owner().DestroyNow();
        ShowStartTrouble("Popup/Start/Files Title", "Popup/Start/Files Description");
    });
}

void MainController::SoftReset() {
    Log("soft reset");
    Time::SetScale(1);
    Ask<StartUp>().ClearSceneListeners();
    SoundManager::StopAll();
    LoadMainScene();  // the scene opens at the end of this frame, and brings a new MainController
    Owner().Destroy();
}

void MainController::CloseApplication() { Application::Quit(); }

void MainController::DeletePlayerPrefs() {
    Preferences::DeleteAll();
    SoftReset();
}

void MainController::OnPaused(bool paused) {
    if (paused) {
        AudioListener::SetVolume(0);
        _resetsAfter = Time::UnixNow() + static_cast<double>(_minutesUntilReset) * 60;
        return;
    }
    // On a new device, the preferences have no volume until the sound manager has started.
    float volume = SoundManager::globalVolume;
    if (Preferences::Has(SoundManager::VolumeKey))
        volume = static_cast<float>(Preferences::GetInt(SoundManager::VolumeKey));
    AudioListener::SetVolume(volume);

    const bool wasAwayForLong = _resetsAfter > 0 && Time::UnixNow() > _resetsAfter;
    // A race stands still until its driver comes back, however long that takes. Elsewhere, the player sees for half a
    // second where he was, then the game starts over.
    if (wasAwayForLong && !IsRacing()) After(0.5f, [this] { SoftReset(); });
    _resetsAfter = 0;
}

}  // namespace vexa
