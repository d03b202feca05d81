#include "app/Script.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cstdlib>
#include <iomanip>
#include <iterator>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>

#include "app/ObjectPath.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/text/Text.h"
#include "multiplayer/RoomRecorder.h"
#include "race/flow/RaceController.h"
#include "race/rules/SettleRace.h"
#include "reports/KeyDriver.h"

namespace vexa {

// A script is a text file that plays the game. Each line is a command: "tap Popup/Accept" has the verb "tap" and one
// word after it. `ReadLines` finds the method for each verb, and `Run` calls one after the other. When a command fails,
// the program ends.

namespace {

constexpr int SettlingFrames = 3;  // drawn before a picture is taken: some effects build on the frame before
constexpr int LongestSlide = 60;   // frames that an object may take to slide into the window before it is tapped
constexpr float PageTurn = 0.5f;   // seconds in which a page opens or closes

float Number(const std::string& text) { return std::strtof(text.c_str(), nullptr); }

bool StartsWithDigit(const std::string& text) { return std::isdigit(static_cast<unsigned char>(text[0])) != 0; }

std::string Joined(const std::vector<std::string>& words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    return text;
}

// The path "Popup/Accept" fits an object called "Accept" whose parent is called "Popup".
bool PathEndsWith(const Object& object, std::string_view path) {
    const std::size_t slash = path.rfind('/');
    if (slash == std::string_view::npos) return object.Name == path;
    return object.Name == path.substr(slash + 1) && object.Parent() &&
           PathEndsWith(*object.Parent(), path.substr(0, slash));
}

bool Shows(const Object& object, std::string_view text) {
    const auto* shown = object.Get<Text>();
    return shown && shown->Value == text;
}

// Looks through the objects and all below them for an active one with that path and text. An empty text fits any.
Object* FindInTrees(const std::vector<Object*>& objects, std::string_view path, std::string_view text) {
    for (Object* object : objects) {
        if (!object->IsActive()) continue;
        if (PathEndsWith(*object, path) && (text.empty() || Shows(*object, text))) return object;
        if (Object* found = FindInTrees(object->Children(), path, text)) return found;
    }
    return nullptr;
}

// Finds an active object by its name or the end of its path. "Name=Ada" finds the "Name" that shows the text "Ada".
Object* FindSeen(std::string_view description) {
    const std::size_t equals = description.find('=');
    const std::string_view text = equals == std::string_view::npos ? "" : description.substr(equals + 1);
    return FindInTrees(World::Instance().Roots(), description.substr(0, equals), text);
}

// The end of an error message: names controls that share a word with the one that wasn't found.
std::string LikelyMeant(const std::string& path) {
    constexpr int Most = 6;
    std::istringstream words(path.substr(path.rfind('/') + 1));
    const std::vector<std::string> wanted{std::istream_iterator<std::string>(words), {}};
    std::set<std::string> found;
    for (const Selectable* each : World::Instance().FindAll<Selectable>()) {
        const Object& object = each->Owner();
        const auto isIn = [&](const std::string& word) { return object.Name.find(word) != std::string::npos; };
        if (std::ranges::any_of(wanted, isIn))
            found.insert((object.Parent() ? object.Parent()->Name + "/" : "") + object.Name);
    }
    std::string text;
    for (const std::string& name : found | std::views::take(Most)) text += (text.empty() ? "; seen: " : ", ") + name;
    return text;
}

// True also for an object without a place on the screen.
bool IsInWindow(const Object& target) {
    const Rect* rect = target.Get<Rect>();
    const Rectangle window{0, 0, Window::Size().X, Window::Size().Y};
    return !rect || window.Contains(rect->ScreenRectangle().Center());
}

// Returns what lies over the target and would get its tap. Returns null when nothing does: the tap then reaches the
// target, something in it, or the button around it.
const Object* CoverOf(const Object& target) {
    const Rect* rect = target.Get<Rect>();
    const Graphic* hit = rect ? Canvas::HitTest(rect->ScreenRectangle().Center()) : nullptr;
    if (!hit) return nullptr;
    const Object& topmost = hit->Owner();
    // When the topmost object is a part of a button, such as its icon, the button gets the tap.
    const auto* button = topmost.GetInParents<Selectable>();
    const Object& tapped = button ? button->Owner() : topmost;
    const bool reachesTarget = StandsIn(topmost, target) || StandsIn(target, tapped);
    return reachesTarget ? nullptr : &topmost;
}

// Scripts give places for a window of 1280 x 720 pixels.
Vector2 Place(const std::string& x, const std::string& y) {
    const Vector2 size = Window::Size();
    return {Number(x) * size.X / 1280, Number(y) * size.Y / 720};
}

void Send(InputEvent::Kind what, Vector2 position) {
    InputEvent event;
    event.What = what;
    event.Position = position;
    Input::Add(event);
}

void Send(InputEvent::Kind what, Key key) {
    InputEvent event;
    event.What = what;
    event.Key = key;
    Input::Add(event);
}

}  // namespace

// The verb, the least and the most words after it, and its method. Script.h describes the commands in the same order.
const Script::Command Script::Commands[] = {
    {"wait", 1, 1, &Script::Wait},           {"until", 1, 2, &Script::AwaitSeen},   {"gone", 1, 2, &Script::AwaitGone},
    {"scene", 1, 2, &Script::AwaitScene},    {"tap", 1, 3, &Script::Tap},           {"maybe", 1, 3, &Script::TapIfSeen},
    {"each", 1, 3, &Script::TapEach},        {"drag", 5, 6, &Script::Drag},         {"wheel", 3, 3, &Script::TurnWheel},
    {"press", 1, 1, &Script::UseKey},        {"hold", 2, 2, &Script::UseKey},       {"down", 1, 1, &Script::UseKey},
    {"up", 1, 1, &Script::UseKey},           {"drive", 1, 3, &Script::Drive},       {"place", 1, 1, &Script::NotePlace},
    {"record", 1, 1, &Script::Record},       {"type", 1, 99, &Script::Type},        {"tell", 1, 1, &Script::Tell},
    {"hear", 2, 2, &Script::Hear},           {"away", 1, 1, &Script::GoAway},       {"resize", 2, 2, &Script::Resize},
    {"picture", 1, 1, &Script::TakePicture}, {"timed", 1, 1, &Script::StartTiming}, {"quit", 0, 0, &Script::Quit},
};

Script* Script::Play(const std::filesystem::path& file) {
    std::optional<std::vector<Line>> lines = ReadLines(file);
    if (!lines) return nullptr;
    Object& object = Object::Create("Script");
    object.Persist();
    Script& script = object.Add<Script>();
    script._file = file.string();
    script._lines = std::move(*lines);
    script.AtEnd = Application::Quit;
    Renderer::SetResting(true);  // nothing needs to be drawn before a picture is taken or frames are timed
    script.Start(script.Run());
    return &script;
}

std::optional<std::vector<Script::Line>> Script::ReadLines(const std::filesystem::path& file) {
    const auto text = Files::Read(file);
    if (!text) {
        LogError(file.string() + ": can't be read");
        return std::nullopt;
    }
    std::vector<Line> lines;
    std::istringstream stream(*text);
    std::string row;
    for (int number = 1; std::getline(stream, row); ++number) {
        std::istringstream words(row.substr(0, row.find('#')));  // a comment begins at '#'
        Line line;
        line.Number = number;
        if (!(words >> line.Verb)) continue;
        for (std::string word; words >> std::quoted(word);) line.Words.push_back(word);
        const auto command = std::ranges::find(Commands, line.Verb, &Command::Verb);
        if (command == std::end(Commands) || line.Words.size() < command->Least || line.Words.size() > command->Most) {
            LogError(file.string() + ": line " + std::to_string(number) + ": not understood: " + row);
            return std::nullopt;
        }
        line.Do = command->Do;
        lines.push_back(line);
    }
    return lines;
}

void Script::Fail(const Line& line, const std::string& reason) {
    LogError(_file + ": line " + std::to_string(line.Number) + ": " + line.Verb + ": " + reason);
    _failed = true;
    Application::Quit();
}

Routine Script::Run() {
    for (const Line& line : _lines) {
        // With `--proofread`, the texts of a page are checked before a tap or a key may close it.
        const bool mayClosePage = line.Verb == "tap" || line.Verb == "maybe" || line.Verb == "press";
        if (Reader && mayClosePage) co_await Reader->ReadInAllSizes();
        co_await (this->*line.Do)(line);
        if (_failed) co_return;
        if (IsTiming()) {
            _times += fmt::format("{:.1f} {} {}\n", _longestFrame, line.Verb, Joined(line.Words));
            _longestFrame = 0;
        }
        if (line.Verb == "quit") break;
    }
    if (IsTiming() && !Files::Write(_timesFile, _times)) Fail(_lines.back(), _timesFile + " can't be written");
    AtEnd();
}

// Measures the frames for the command `timed`.
void Script::OnFrame() {
    const auto now = std::chrono::steady_clock::now();
    const std::chrono::duration<double, std::milli> frame = now - _lastFrame;
    _lastFrame = now;
    if (IsTiming()) _longestFrame = std::max(_longestFrame, frame.count());
}

// Waits until the condition holds. After `limit` seconds the command fails.
Routine Script::Await(Line line, std::function<bool()> condition, float limit) {
    const double end = Time::UnscaledNow() + static_cast<double>(limit);
    co_await Until([condition, end] { return condition() || Time::UnscaledNow() > end; });
    if (!condition()) Fail(line, fmt::format("waited {:g} s in vain for {}", limit, line.Words[0]));
}

// "until Popup 20" waits for 20 seconds at most, and "until Popup" for 10.
static float LimitOf(const std::vector<std::string>& words) { return words.size() > 1 ? Number(words[1]) : 10; }

// Slow motion and pauses of the game don't change how long this takes.
Routine Script::Wait(Line line) { co_await RealSeconds(Number(line.Words[0])); }

Routine Script::AwaitSeen(Line line) {
    co_await Await(line, [name = line.Words[0]] { return FindSeen(name) != nullptr; }, LimitOf(line.Words));
}

Routine Script::AwaitGone(Line line) {
    co_await Await(line, [name = line.Words[0]] { return FindSeen(name) == nullptr; }, LimitOf(line.Words));
}

Routine Script::AwaitScene(Line line) {
    const auto isOpen = [name = line.Words[0]] { return World::Instance().SceneName() == name; };
    co_await Await(line, isOpen, LimitOf(line.Words));
}

static Routine TapAt(Vector2 place) {
    Input::AddTap(place);  // the finger goes down in the next frame, and up in the one after
    co_await NextFrame();
    co_await NextFrame();
}

// "tap 640 360" taps a place, and "tap Popup/Accept" an object.
Routine Script::Tap(Line line) {
    const std::vector<std::string>& words = line.Words;
    if (words.size() == 2 && StartsWithDigit(words[0]))
        co_await TapAt(Place(words[0], words[1]));
    else
        co_await TapObject(line);
}

Routine Script::TapObject(Line line) {
    const std::string name = Joined(line.Words);
    const Object* target = FindSeen(name);
    for (int frame = 0; frame < LongestSlide && target && !IsInWindow(*target); ++frame) {
        co_await NextFrame();
        target = FindSeen(name);
    }
    if (!target)
        Fail(line, name + " isn't seen" + LikelyMeant(name));
    else if (!IsInWindow(*target))
        Fail(line, name + " lies outside the window");
    else if (!target->Get<Rect>())
        Fail(line, name + " has no place on the screen");
    else if (const Object* cover = CoverOf(*target))
        Fail(line, name + " is covered by " + PathOf(*cover));
    else
        co_await TapAt(target->Get<Rect>()->ScreenRectangle().Center());
}

Routine Script::TapIfSeen(Line line) {
    const Object* target = FindSeen(Joined(line.Words));
    if (target && IsInWindow(*target) && !CoverOf(*target)) co_await Tap(line);
}

static Routine Press(Key key) {
    Send(InputEvent::Kind::KeyDown, key);
    co_await NextFrame();
    Send(InputEvent::Kind::KeyUp, key);
    co_await NextFrame();
}

// Taps all rows of a list, one after another. Each opens a page, which Escape closes.
Routine Script::TapEach(Line line) {
    const std::string name = Joined(line.Words);
    std::vector<std::string> rows;
    if (const Object* list = FindSeen(name))
        for (const Object* row : list->Children())
            if (row->IsActive()) rows.push_back(name + "/" + row->Name);
    if (rows.empty()) {
        Fail(line, name + " shows nothing");
        co_return;
    }
    for (const std::string& row : rows) {
        line.Words = {row};
        co_await Tap(line);
        if (_failed) co_return;
        co_await RealSeconds(PageTurn);
        if (Reader) co_await Reader->ReadInAllSizes();
        co_await Press(Key::Escape);
        co_await RealSeconds(PageTurn);
    }
}

// "drag 900 300 300 300 0.4" moves a finger from one place to another in 0.4 seconds. The name of a file may follow,
// for a picture that is taken before the finger lifts.
Routine Script::Drag(Line line) {
    const std::vector<std::string> words = line.Words;  // a copy, as `line` gets other words for TakePicture
    const Vector2 from = Place(words[0], words[1]), to = Place(words[2], words[3]);
    const float seconds = std::max(Number(words[4]), 0.01f);
    const bool takesPicture = words.size() > 5;
    Send(InputEvent::Kind::Down, from);
    for (float passed = 0; passed < seconds; passed += Time::UnscaledDelta()) {
        Send(InputEvent::Kind::Move, Lerp(from, to, passed / seconds));
        co_await NextFrame();
    }
    Send(InputEvent::Kind::Move, to);
    if (takesPicture) {
        line.Words = {words[5]};
        co_await TakePicture(line);
    }
    Send(InputEvent::Kind::Up, to);
    co_await NextFrame();
}

Routine Script::TurnWheel(Line line) {
    Send(InputEvent::Kind::Move, Place(line.Words[0], line.Words[1]));
    Send(InputEvent::Kind::Wheel, {0, Number(line.Words[2])});
    co_await NextFrame();
}

// The verb is "press", "hold", "down" or "up".
Routine Script::UseKey(Line line) {
    const Key key = KeyByName(line.Words[0]);
    if (key == Key::None) {
        Fail(line, "no key is called " + line.Words[0]);
        co_return;
    }
    const bool pushes = line.Verb != "up", releases = line.Verb != "down";
    if (pushes) Send(InputEvent::Kind::KeyDown, key);
    if (line.Verb == "hold")
        co_await RealSeconds(Number(line.Words[1]));
    else
        co_await NextFrame();
    if (releases) Send(InputEvent::Kind::KeyUp, key);
    co_await NextFrame();
}

// "drive 2 beginner" drives for 2 seconds with the skill of a beginner. "drive Finish 120 beginner" drives until Finish
// is seen, for 120 seconds at most. Without the last word, the driver reacts at once and never boosts.
Routine Script::Drive(Line line) {
    const std::vector<std::string>& words = line.Words;
    const bool isForSeconds = StartsWithDigit(words[0]);
    const std::size_t skillIndex = isForSeconds ? 1 : 2;
    Hands hands;
    if (words.size() > skillIndex) {
        const Hands* named = Hands::Find(words[skillIndex]);
        if (!named) {
            Fail(line, "nobody drives like " + words[skillIndex]);
            co_return;
        }
        hands = *named;
    }
    auto& driver = Owner().GetOrAdd<KeyDriver>();
    driver.Hands = hands;
    driver.SetEnabled(true);
    if (isForSeconds)
        co_await Wait(line);
    else
        co_await AwaitSeen(line);
    driver.SetEnabled(false);
}

// Returns a line with the player's place in the race, counted from 1. When the race was the last one of a cup with
// several races, a second line has his place in the cup. Returns an empty text when he isn't in the race's result.
static std::string PlacesOf(const RaceObject& race) {
    if (!race.Player.PlayerCar) return "";
    const auto& result = race.Results.FinalPositions;
    const auto isPlayers = [&](const auto& times) { return times->Competitor() == race.Player.PlayerCar.Get(); };
    const auto players = std::ranges::find_if(result, isPlayers);
    if (players == result.end()) return "";
    std::string places = std::to_string(players - result.begin() + 1) + "\n";
    const auto& settled = race.Results.Settlement;
    const bool endsCup = settled && settled->IsLastRace && !settled->IsSingleRace;
    if (endsCup) places += std::to_string(settled->CupPlace + 1) + "\n";
    return places;
}

Routine Script::NotePlace(Line line) {
    const auto* controller = World::Instance().FindFirst<RaceController>();
    const RaceObject* race = controller ? controller->ActiveRaceObject.get() : nullptr;
    const std::string places = race ? PlacesOf(*race) : "";
    if (places.empty()) {
        Fail(line, "there was no race");
        co_return;
    }
    const std::string& file = line.Words[0];
    const std::string before = Files::Read(file).value_or("");
    if (!Files::Write(file, before + places)) Fail(line, "can't be written");
}

Routine Script::Record(Line line) {
    RoomRecorder::Record(line.Words[0]);
    co_return;
}

Routine Script::Type(Line line) {
    InputEvent event;
    event.What = InputEvent::Kind::Text;
    event.Text = Joined(line.Words);
    Input::Add(event);
    co_await NextFrame();
}

// Makes an empty file. The script of another player waits until it is there, by `hear`.
Routine Script::Tell(Line line) {
    if (!Files::Write(line.Words[0], "")) Fail(line, line.Words[0] + " can't be written");
    co_return;
}

// Waits for the file that another player's script makes by `tell`. The limit counts by the real clock, as the game time
// of two games without a window runs at different speeds.
Routine Script::Hear(Line line) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<float>(Number(line.Words[1]));
    const auto isThere = [file = line.Words[0]] { return std::filesystem::exists(file); };
    while (!isThere() && std::chrono::steady_clock::now() < end) co_await NextFrame();
    if (!isThere()) Fail(line, line.Words[0] + " didn't come");
}

// As when the player minimises the window for some seconds.
Routine Script::GoAway(Line line) {
    World& world = World::Instance();
    world.SetFocused(false);
    world.SetPaused(true);
    co_await Wait(line);
    world.SetPaused(false);
    world.SetFocused(true);
}

Routine Script::Resize(Line line) {
    Window::Resize(static_cast<int>(Number(line.Words[0])), static_cast<int>(Number(line.Words[1])));
    co_await NextFrame();
}

Routine Script::TakePicture(Line line) {
    Renderer::SetResting(false);
    for (int frame = 0; frame < SettlingFrames; ++frame) co_await EndOfFrame();
    // After the picture, drawing rests again, unless the command `timed` measures the frames.
    Renderer::SetResting(!IsTiming());
    if (Window::IsOpen() && !Renderer::SavePicture(line.Words[0])) Fail(line, "the picture can't be saved");
}

Routine Script::StartTiming(Line line) {
    _timesFile = line.Words[0];
    _lastFrame = std::chrono::steady_clock::now();
    Renderer::SetResting(false);
    co_return;
}

// Has nothing to do: `Run` ends the script after this line.
Routine Script::Quit(Line) { co_return; }

}  // namespace vexa
