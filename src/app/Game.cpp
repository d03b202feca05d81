#include "app/Game.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <iterator>
#include <thread>

#include "app/Boot.h"
#include "app/Monkey.h"
#include "app/OwnRelay.h"
#include "app/OwnServer.h"
#include "app/PlayerFolder.h"
#include "app/Script.h"
#include "core/UseEngine.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/widgets/KeyFocus.h"
#include "core/widgets/ReadPhotograph.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "engine/base/RunningTime.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Window.h"
#include "engine/net/Http.h"
#include "engine/scene/Show.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/synth/Wav.h"
#include "player/record/PlayerData.h"
#include "protocol/relay/SteadyTime.h"
#include "relay/link/SocketHelper.h"
#include "server/Clock.h"

namespace vexa {

static constexpr float HandDrivenFrame = 1 / 60.0f;  // seconds of game time
static constexpr int SoundInFrame = 44100 / 60;      // samples for each side, left and right
static constexpr double LongestWait = 5;             // seconds that a frame waits for the server
static constexpr const char* FirstScene = "Splash";

// False when a script or a monkey plays, or nothing shows at all.
static bool IsWatched(const Options& options) { return !options.Headless && options.Script.empty() && !options.Monkey; }

// True when each frame takes HandDrivenFrame seconds of game time, however long the machine works on it. Otherwise game
// time follows the wall clock.
static bool IsHandDriven(const Options& options) { return !IsWatched(options) || !options.Picture.empty(); }

// While the window is hidden, a few frames a second are enough to handle what comes from the net. Only a race with
// other players needs more.
static int FrameRate() {
    if (!Window::IsHidden()) return Application::TargetFrameRate();
    return relay::SocketHelper::IsOnline() ? 60 : 5;
}

// Frames follow the wall clock and rest until the next one is due.
class RealTime {
public:
    // Waits for the next frame, and returns its seconds of game time.
    float Next() {
        const int rate = FrameRate();
        const double rest = rate > 0 ? _last + 1.0 / rate - Now() : 0;
        if (rest > 0 && Window::IsHidden())
            Window::Rest(rest);  // returns early when the player does something
        else if (rest > 0)
            std::this_thread::sleep_for(std::chrono::duration<double>(rest));
        const double now = Now();
        const double passed = now - _last, frame = std::min(passed, LongestFrame);
        _last = now;
        RunningTime::Skip(passed - frame);  // unlike game time, RunningTime counts a stall in full
        return static_cast<float>(frame);
    }

private:
    static constexpr double LongestFrame = 0.25;  // seconds

    // Seconds of a clock that also goes on in standby and that nobody sets, unlike the standard library's clocks.
    static double Now() {
        timespec time{};
        clock_gettime(CLOCK_BOOTTIME, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
    }

    double _last = Now();
};

// Returns the seconds of game time that the next frame takes when the game is driven by hand (see IsHandDriven). Such a
// game runs as fast as the machine can. Only a race with other players keeps pace with the wall clock: then this
// function first waits until the frame is due. After a slow frame, the next ones come sooner to catch up.
static float NextHandDrivenFrame() {
    using std::chrono::steady_clock, std::chrono::duration_cast;
    static constexpr double MostBehind = 0.25;  // seconds that are caught up at most
    static steady_clock::time_point due;        // when the next frame should begin
    // The players' common clock goes SteadyPace() times as fast as the wall clock. That is 1, except in some tests.
    const auto wallTimeOf = [](double seconds) {
        return duration_cast<steady_clock::duration>(std::chrono::duration<double>(seconds / SteadyPace()));
    };
    const auto now = steady_clock::now();
    const bool isTooFarBehind = now - due > wallTimeOf(MostBehind);
    if (!relay::SocketHelper::IsOnline() || isTooFarBehind) due = now;  // nothing is caught up
    due += wallTimeOf(HandDrivenFrame);
    if (relay::SocketHelper::IsOnline()) std::this_thread::sleep_until(due);
    return HandDrivenFrame;
}

static void Prepare(const Options& options) {
    if (!options.Data.empty()) Files::SetData(options.Data);
    EnvironmentSetting::StartsWithCheats = options.Developer;
    server::Clock::Skipped = options.Later;  // seconds by which the clock of the game's own servers is ahead
    if (options.Seed) Random::Shared() = Random(static_cast<std::uint64_t>(*options.Seed));
}

// The way in which the desktop writes prices and dates tells the player's country. Its language may be another
// country's.
static void SetHomeCountry() {
    for (const char* name : {"LC_ALL", "LC_MONETARY", "LC_TIME", "LANG"}) {
        const char* value = std::getenv(name);  // "de_AT.UTF-8"
        const std::string locale = value ? value : "";
        if (const std::size_t underscore = locale.find('_'); underscore != std::string::npos) {
            PlayerData::HomeCountry = locale.substr(underscore + 1, 2);
            return;
        }
    }
}

// The game speaks as the desktop does, until the player chooses a language in the settings.
static void SpeakAsDesktop() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* locale = std::getenv(name);  // "de_DE.UTF-8"
        if (!locale || !*locale) continue;
        const std::string code = std::string(locale).substr(0, 2);
        const auto known = Localization::Languages();
        if (std::ranges::find(known, code, &Localization::Entry::Code) != known.end()) Localization::SetLanguage(code);
        return;
    }
}

// False when the language that is to be proofread doesn't exist.
static bool ChooseLanguage(const Options& options) {
    if (IsWatched(options)) SpeakAsDesktop();
    if (options.Proofread.empty()) return true;
    if (!Localization::SetLanguage(options.Proofread)) return false;
    Preferences::Set(Constants::PLAYER_PREFS_LANGUAGE_CODE, options.Proofread);
    return true;
}

// Sounds follow the system's default device, and the sound library prints no messages.
static void PrepareSound() {
    const auto settings = std::filesystem::absolute(Files::Content() / "sounds/openal.conf");
    setenv("ALSOFT_CONF", settings.c_str(), 0);
    setenv("ALSOFT_LOGLEVEL", "0", 0);
}

static bool OpenWindow(const Options& options) {
    if (IsHandDriven(options)) setenv("SDL_VIDEODRIVER", "offscreen", 0);
    Window::Settings settings;
    settings.Width = options.Width;
    settings.Height = options.Height;
    settings.Fullscreen = options.Fullscreen;
    settings.WaitsForScreen = !IsHandDriven(options);
    if (!Window::Open(settings)) return false;
    Window::AddEventSink([](const WindowEvent& event) {
        using Kind = WindowEvent::Kind;
        World& world = World::Instance();
        switch (event.What) {
            case Kind::Quit:
                Application::Quit();
                break;
            case Kind::FocusGained:
            case Kind::FocusLost:
                world.SetFocused(event.What == Kind::FocusGained);
                break;
            case Kind::Hidden:
            case Kind::Shown:
                AudioOutput::SetMuted(event.What == Kind::Hidden);
                Renderer::SetResting(event.What == Kind::Hidden);
                world.SetPaused(event.What == Kind::Hidden);
                break;
            default:
                break;
        }
    });
    return true;
}

// Reads "host:port".
static Relays::Address AddressOf(const std::string& text) {
    const std::size_t colon = text.rfind(':');
    return {text.substr(0, colon), std::atoi(text.c_str() + colon + 1)};
}

static std::optional<OwnServer::Other> NamedServer(const Options& options) {
    if (options.Connect.empty()) return std::nullopt;
    const auto [host, port] = AddressOf(options.Connect);
    return OwnServer::Other{host, port, std::filesystem::absolute(options.Certificate), options.Password};
}

static std::optional<Relays::Address> NamedRelay(const Options& options) {
    if (options.Relay.empty()) return std::nullopt;
    return AddressOf(options.Relay);
}

// A script or a monkey in the player's place. With both, the monkey goes on where the script ends.
class StandIn {
public:
    bool Begin(const Options& options) {
        if (!options.Script.empty()) {
            _script = Script::Play(options.Script);
            if (!_script) return false;
            if (!options.Proofread.empty()) _script->Reader = &Proofreader::Begin();
        }
        if (!options.Monkey) return true;
        const auto letMonkeyPlay = [this, &options] { _monkey = &Monkey::Play(*options.Monkey, options.For); };
        if (_script)
            _script->AtEnd = letMonkeyPlay;
        else
            letMonkeyPlay();
        return true;
    }

    // Logs the misprints. True when there are any, or when the script or the monkey has failed.
    bool CheckForFailures() const {
        const std::vector<std::string> misprints =
            _script && _script->Reader ? _script->Reader->Faults() : std::vector<std::string>{};
        for (const std::string& misprint : misprints) LogError(misprint);
        return !misprints.empty() || (_script && _script->HasFailed()) || (_monkey && _monkey->HasFailed());
    }

private:
    Ref<Script> _script;
    Ref<Monkey> _monkey;
};

// Seconds for which frames are drawn before a picture is saved: some things need several frames until they are seen.
static constexpr double DrawnBeforePicture = 0.25;

// Plays frame after frame until the game ends; false when it had to end early.
static bool PlayOn(const Options& options, OwnServer& ownServer) {
    const bool byHand = IsHandDriven(options);
    if (byHand) Time::DriveByHand(Time::UnixNow());
    // Game time mustn't run ahead of the game's own server. With a seed, the server's answers must also come in the
    // same frames, however busy the machine is. A script that plays on another server must itself wait long enough
    // for it.
    const bool awaitsOwnServer = byHand && options.Connect.empty();
    const bool needsServer = awaitsOwnServer && options.Show.empty();
    // GoOnStarting returns true when the server answers, or when it has failed.
    while (needsServer && !ownServer.GoOnStarting()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    RealTime clock;
    synth::Sound heard{.Channels = 2};
    const bool listens = !options.Listen.empty();
    if (listens && !AudioOutput::OpenIntoMemory()) return false;
    const bool takesPicture = !options.Picture.empty();
    while (!Application::IsQuitting()) {
        if (awaitsOwnServer && !relay::SocketHelper::IsOnline()) Http::WaitForAll(LongestWait);
        if (takesPicture) Renderer::SetResting(Time::Now() + DrawnBeforePicture < options.At);
        World::Instance().Frame(byHand ? NextHandDrivenFrame() : clock.Next());
        // A scene is still being built in its first frames, so even `--at 0` waits for them to pass.
        constexpr int FramesBeforePicture = 2;
        if (takesPicture && Time::Now() >= static_cast<double>(options.At) &&
            Time::FrameCount() > FramesBeforePicture) {
            if (!Renderer::SavePicture(options.Picture)) return false;
            Application::Quit();
        }
        if (listens) std::ranges::copy(AudioOutput::Render(SoundInFrame), std::back_inserter(heard.Samples));
        if (Window::IsOpen() && !Window::IsHidden()) Window::Swap();
        // Without a player, nobody reads the notice that the server can't run; the log has it.
        if (!IsWatched(options) && !ownServer.Trouble().empty()) return false;
    }
    // The game's own sounds are made from texts, and their files keep a mark of the text. This sound was recorded.
    constexpr std::uint64_t NoTextMark = 0;
    return !listens || synth::WriteWav(heard, NoTextMark, options.Listen);
}

static void Close() {
    World::Instance().SetPaused(true);  // as on a phone, where each game is paused before it ends
    World::Instance().Clear();
    Preferences::Save();
    AudioOutput::Close();
    Window::Close();
}

int RunGame(const Options& options) {
    Prepare(options);
    if (!TemplateExists("scenes/" + std::string(FirstScene))) {
        LogError("The game's content isn't in " + std::filesystem::absolute(Files::Content()).string());
        return 1;
    }
    const bool plays = options.Show.empty();         // else it only shows one thing of the game
    std::optional<PlayerFolder> folder;              // the player's, locked while he plays
    std::optional<TemporaryPlayerFolder> temporary;  // used instead when nothing is played and --data names no folder
    if (plays)
        folder.emplace();
    else if (options.Data.empty())
        temporary.emplace();
    const bool isOurs = !folder || folder->IsOurs();  // else another game has it, or nothing can be saved there
    const bool isWatched = IsWatched(options);
    if (!isOurs && !isWatched) return 1;  // the log says why
    SetHomeCountry();
    if (!ChooseLanguage(options)) return 1;
    ConnectRooms();
    Application::SetHeadless(options.Headless);
    if (!options.Headless) {
        if (plays) ExpectPhotograph("title");  // the first screen's picture is read while the window opens
        PrepareSound();
        if (!OpenWindow(options)) return 1;
    }

    OwnServer ownServer(options.Server.empty() ? Files::Data() / "server" : std::filesystem::path(options.Server),
                        NamedServer(options));
    // A separate server has its own relay, and the game uses it unless --relay names another one. A game that uses the
    // server's relay starts none itself. Otherwise its relay might take the ports that the server's relay needs when
    // the server restarts on this machine.
    const bool usesServersRelay = !options.Connect.empty() && options.Relay.empty();
    std::optional<OwnRelay> ownRelay;
    if (!usesServersRelay) ownRelay.emplace(NamedRelay(options));
    // For a player, the server starts when the game first needs it. Without a player, it starts now: a popup may wait
    // for a tap before the game needs the server, and nobody would learn that the server can't run. PlayOn waits until
    // the server is ready.
    if (!isWatched && plays) ownServer.GoOnStarting();
    KeyFocus::Instance();  // from now on, the player can use every page by keys
    if (!isOurs)
        folder->ShowTrouble();
    else if (plays)
        World::Instance().LoadScene(FirstScene);
    else if (!Show(options.Show))
        return 1;

    StandIn standIn;
    if (!standIn.Begin(options) || !PlayOn(options, ownServer)) return 1;
    const bool failed = standIn.CheckForFailures();
    Close();
    return failed ? 1 : 0;
}

}  // namespace vexa
