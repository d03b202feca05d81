/*
 * Plays the game at random in the player's place until its time is up or an error is logged.
 * OnFrame does the work: whenever an action is due, it checks the player's goods, the open popups
 * and whether anything can still be tapped, then lets ActSomehow draw one action by weight. The
 * actions send input events or change the window, the focus or the pause, and Note keeps the
 * latest of them for the log. They share `_next`, the time of the next action, which long actions
 * push further ahead. Errors reach OnFrame through the flag `_failed`, so the game ends one frame
 * after a fault.
 */
#include "app/Monkey.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "app/ObjectPath.h"
#include "core/popups/PopUpManager.h"
#include "core/popups/PopupConfirmation.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/InputField.h"
#include "player/record/PlayerData.h"
#include "reports/KeyDriver.h"

namespace vexa {

static constexpr double LongestStandstill = 120;  // seconds of game time with nothing to tap
static constexpr int LongestRut = 400;            // actions that change nothing
// The shapes range from 4:3 (1024 x 768) to 20:9 (2400 x 1080), so that layouts are tried both
// narrow and wide.
static constexpr Vector2 Sizes[] = {{1280, 720}, {1600, 720}, {960, 640}, {2400, 1080}, {1024, 768}, {640, 360}};

// Each number is a weight, not a percentage. They add up to 114, so TapControl gets 70 of 114
// turns, about 61%. With an odd seed, PressBack, PressKey and UseArrows return at once, and their
// 17 turns pass without an action.
const Monkey::Action Monkey::Actions[] = {
    {70, &Monkey::TapControl}, {4, &Monkey::TapAnywhere}, {8, &Monkey::TapTwice}, {5, &Monkey::Drag},
    {6, &Monkey::PressBack},   {2, &Monkey::PressKey},    {3, &Monkey::Type},     {4, &Monkey::Drive},
    {1, &Monkey::Resize},      {1, &Monkey::LookAway},    {1, &Monkey::Hide},     {9, &Monkey::UseArrows},
};

static void Send(InputEvent::Kind what, Vector2 position, Key key = Key::None, std::string text = {}) {
    InputEvent event;
    event.What = what;
    event.Position = position;
    event.Key = key;
    event.Text = std::move(text);
    Input::Add(event);
}

// When a script runs first, this is called at the script's end, so `seconds` count from there and
// not from the start of the game.
Monkey& Monkey::Play(int seed, float seconds) {
    Object& object = Object::Create("Monkey");
    object.Persist();
    Monkey& monkey = object.Add<Monkey>();
    monkey._random = Random(static_cast<std::uint64_t>(seed));
    monkey._hasKeys = seed % 2 == 0;  // with odd seeds, keys only type and drive
    monkey._end = Time::UnscaledNow() + static_cast<double>(seconds);
    // The listener hears errors from the whole game, not just those from Fail. It holds a
    // reference to this monkey, so it must not outlive it: OnDestroyed takes it away.
    SetLogListener([&monkey](LogLevel level, std::string_view text) {
        if (level == LogLevel::Error) monkey._failed = true;
    });
    return monkey;
}

void Monkey::OnDestroyed() {
    SetLogListener({});
    Log("The monkey tapped " + std::to_string(_taps.size()) +
        " different controls; its last act: " + (_latestActions.empty() ? "none" : _latestActions.back()));
}

// Keeps the last 25 actions, oldest first, as the trail that OnFrame logs after a failure.
void Monkey::Note(const std::string& action) {
    _latestActions.push_back(action);
    if (_latestActions.size() > 25) _latestActions.pop_front();
}

// Writing an error to the log is enough to end the game, because `Play` has set a listener for errors.
void Monkey::Fail(const std::string& reason) {
    LogError("The monkey found a fault in " + World::Instance().SceneName() + ": " + reason);
}

// The button that would end the game before the monkey's time is up.
static const Object* QuitButton() {
    const PopUpManager* manager = PopUpManager::Instance();
    const auto* question = dynamic_cast<const PopupConfirmation*>(manager ? manager->ActivePopup() : nullptr);
    // Compares with the translated text, so the question is recognized in whatever language the
    // game speaks.
    const bool asksToQuit = question && question->inspPopUpMessage->Value == Localization::Translate("Menu/Quit");
    return asksToQuit ? question->inspConfirmButton.Get() : nullptr;
}

// Finds what a player could tap right now, by path. The map is sorted, so two screens with the
// same paths compare as equal in CheckWayOn. The pointers are meant for immediate use: each action
// that needs controls asks again.
std::map<std::string, Selectable*> Monkey::Controls() const {
    std::map<std::string, Selectable*> controls;
    const Object* quitButton = QuitButton();
    for (Selectable* control : World::Instance().FindAll<Selectable>()) {
        const Rect* rect = control->Owner().Get<Rect>();
        if (!rect || !control->Enabled() || !control->IsInteractable()) continue;
        if (quitButton && StandsIn(control->Owner(), *quitButton)) continue;
        // Tests the centre because the taps go there too. A control whose centre lies under
        // something else, such as a popup, is left out.
        const Graphic* hit = Canvas::HitTest(rect->ScreenRectangle().Center());
        if (!hit || !StandsIn(hit->Owner(), control->Owner())) continue;
        std::string path = PathOf(control->Owner());
        while (!controls.emplace(path, control).second) path += "'";  // rows of a list may share their name
    }
    return controls;
}

void Monkey::OnFrame() {
    const double now = Time::UnscaledNow();
    if (_failed) {
        // These are warnings, so they don't set off the listener for errors. The frame that found
        // the fault still went on to act, so the last entry may be later than the fault.
        for (const std::string& action : _latestActions) LogWarning("  " + action);
        Application::Quit();
        return;
    }
    if (now >= _end) return Application::Quit();
    if (now < _next) return;
    if (std::exchange(_isLookingAway, false)) World::Instance().SetFocused(true);
    if (now >= _driveUntil)
        if (auto* driver = Owner().Get<KeyDriver>()) driver->SetEnabled(false);
    CheckGoods();
    CheckPopups();
    const auto controls = Controls();
    CheckWayOn(controls);
    // The monkey is impatient: it often acts again before the game is done with the last action.
    _next = now + static_cast<double>(_random.Range(0.02f, _random.Range(0, 2) ? 0.4f : 1.2f));
    // This must come after `_next` is set, because Drive and LookAway replace it with a later
    // time.
    ActSomehow();
}

void Monkey::CheckWayOn(const std::map<std::string, Selectable*>& controls) {
    const double now = Time::UnscaledNow();
    if (controls.empty()) {
        // Game time can run much faster than real time. A server needs real time to answer.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        if (now - _standstillSince > LongestStandstill) Fail("nothing can be tapped");
        // An empty screen counts as a change: the next one with controls differs from it and
        // starts the count of actions anew.
        _screen.clear();
        return;
    }
    _standstillSince = now;
    std::vector<std::string> screen;
    for (const auto& [path, control] : controls) screen.push_back(path);
    if (screen != _screen) _actionsWithoutChange = 0;
    _screen = std::move(screen);
    // A new screen sets the count to 0 and this line makes it 1, so the failure comes at the 401st
    // action in a row with the same paths. Changed texts or pictures don't count as a change.
    if (++_actionsWithoutChange > LongestRut) Fail("nothing leads away from " + _screen.front());
}

void Monkey::CheckGoods() {
    if (!PlayerData::Self) return;
    for (const Currency& currency : PlayerData::Self->Wallet.Currencies)
        if (currency.Amount < 0) Fail("a balance of " + std::to_string(currency.Amount) + " " + currency.Id);
    const auto& cars = PlayerData::Self->Inventory.CarDatas;
    // Compares with the previous check, so the number of cars may only grow: after 3 cars, finding
    // 2 is a failure.
    if (cars.size() < _carCount) Fail("a car is gone");
    for (const auto& car : cars)
        if (car->Amount < 0) Fail("less than no cards of " + car->Id);
    _carCount = cars.size();
}

void Monkey::CheckPopups() {
    const PopUpManager* manager = PopUpManager::Instance();
    if (!manager) return;
    // A popup in the world must be either the manager's active one or the popup of a waiting
    // request.
    for (const PopupBase* popup : World::Instance().FindAll<PopupBase>()) {
        const auto& waiting = manager->Waiting();
        const bool isCovered =
            std::ranges::any_of(waiting, [&](const auto& request) { return request.Popup.Get() == popup; });
        if (popup != manager->ActivePopup() && !isCovered) Fail(popup->Name() + " stands open, unknown to its manager");
    }
}

void Monkey::ActSomehow() {
    int all = 0;
    for (const Action& action : Actions) all += action.Weight;
    // Draws 0 to 113 and subtracts weights until the rest is negative. With 72, TapControl leaves
    // 2 and TapAnywhere then gives -2, so TapAnywhere acts.
    int left = _random.Range(0, all);
    for (const Action& action : Actions) {
        left -= action.Weight;
        if (left < 0) return (this->*action.Do)();
    }
}

// Taps one of the controls that were tapped least so far, so that the monkey gets everywhere.
void Monkey::TapControl() {
    const auto controls = Controls();
    if (controls.empty()) return;
    std::vector<std::string> paths;
    int least = 1 << 30;
    // Looking up a path that is new adds it with 0 taps, so a control seen for the first time
    // brings `least` down to 0.
    for (const auto& [path, control] : controls) least = std::min(least, _taps[path]);
    for (const auto& [path, control] : controls)
        if (_taps[path] <= least + _random.Range(0, 4)) paths.push_back(path);
    const std::string& chosen = _random.Pick(paths);
    if (++_taps[chosen] == 1) Log("The monkey finds " + chosen);
    Note("tap " + chosen);
    Input::AddTap(controls.at(chosen)->Owner().Get<Rect>()->ScreenRectangle().Center());
}

static Vector2 SomePlace(Random& random) {
    const Vector2 size = Window::Size();
    const float x = random.Range(0.0f, size.X);
    return {x, random.Range(0.0f, size.Y)};
}

void Monkey::TapAnywhere() {
    const Vector2 place = SomePlace(_random);
    Note("tap " + std::to_string(place.X) + " " + std::to_string(place.Y));
    Input::AddTap(place);
}

// Taps twice in the same frame: on one control, or on two.
void Monkey::TapTwice() {
    const auto controls = Controls();
    if (controls.empty()) return;
    const auto pickControl = [&] {
        return std::next(controls.begin(), _random.Range(0, static_cast<int>(controls.size())));
    };
    const auto first = pickControl();
    // Half the time the second control is drawn anew, which may give the first one again. These
    // taps aren't counted in `_taps`, so they don't change what TapControl prefers.
    const auto second = _random.Range(0, 2) ? pickControl() : first;
    for (const auto& chosen : {first, second}) {
        Note("tap at once " + chosen->first);
        Input::AddTap(chosen->second->Owner().Get<Rect>()->ScreenRectangle().Center());
    }
}

// The places of all that can be dragged: things in a panel, handles, lists.
static std::vector<Vector2> Handles() {
    std::vector<Vector2> places;
    for (const PointerTarget* target : World::Instance().FindAll<PointerTarget>()) {
        // The cast to a reference throws when it fails, so every PointerTarget in the world must
        // also be a Component.
        const auto& component = dynamic_cast<const Component&>(*target);
        const Rect* rect = component.Owner().Get<Rect>();
        if (rect && (target->WantsDrag({1, 0}) || target->WantsDrag({0, 1})))
            places.push_back(rect->ScreenRectangle().Center());
    }
    return places;
}

void Monkey::Drag() {
    const std::vector<Vector2> handles = Handles();
    const Vector2 from = handles.empty() || _random.Range(0, 2) ? SomePlace(_random) : _random.Pick(handles);
    const Vector2 to = SomePlace(_random);
    Note("drag from " + std::to_string(from.X) + " " + std::to_string(from.Y));
    Send(InputEvent::Kind::Down, from);
    // Moves in eighths of the way; the last step reaches `to` before the button is released there.
    for (int i = 1; i <= 8; ++i) Send(InputEvent::Kind::Move, Lerp(from, to, static_cast<float>(i) / 8));
    Send(InputEvent::Kind::Up, to);
}

void Monkey::PressBack() {
    if (!_hasKeys) return;
    Note("press Escape");
    Send(InputEvent::Kind::KeyDown, {}, Key::Escape);
    Send(InputEvent::Kind::KeyUp, {}, Key::Escape);
}

void Monkey::PressKey() {
    if (!_hasKeys) return;
    const auto key = static_cast<Key>(_random.Range(1, static_cast<int>(Key::Count)));
    Note("press key " + std::to_string(static_cast<int>(key)));
    Send(InputEvent::Kind::KeyDown, {}, key);
    Send(InputEvent::Kind::KeyUp, {}, key);
}

// Goes from control to control by the arrows, and now and then presses one.
void Monkey::UseArrows() {
    if (!_hasKeys) return;
    static constexpr Key keys[] = {Key::Left, Key::Right, Key::Up, Key::Down, Key::Return};
    const Key key = keys[_random.Range(0, static_cast<int>(std::size(keys)))];
    Note("use key " + std::to_string(static_cast<int>(key)));
    Send(InputEvent::Kind::KeyDown, {}, key);
    Send(InputEvent::Kind::KeyUp, {}, key);
}

// The field that takes what is typed. If there is none yet, taps the first field on the screen.
const InputField* Monkey::FocusField() const {
    // Without a focused field, the one whose path sorts first is tapped, and that tap is sent
    // ahead of the keys and the text. With no field at all the result is null: ClearField then
    // does nothing, but Type still sends its text.
    if (const InputField* field = InputField::Focused()) return field;
    for (const auto& [path, control] : Controls())
        if (const auto* field = dynamic_cast<const InputField*>(control)) {
            Input::AddTap(field->Owner().Get<Rect>()->ScreenRectangle().Center());
            return field;
        }
    return nullptr;
}

void Monkey::ClearField() {
    const InputField* field = FocusField();
    // This relies on the keys being handled later. If each one shortened the value at once, the
    // loop would stop halfway: with 6 characters, after 3 presses.
    for (std::size_t i = 0; field && i < field->Value.size(); ++i) {
        Send(InputEvent::Kind::KeyDown, {}, Key::Backspace);
        Send(InputEvent::Kind::KeyUp, {}, Key::Backspace);
    }
}

void Monkey::Type() {
    static constexpr const char* GoodName = "Ada";
    static constexpr const char* Texts[] = {GoodName,      "<b>", "%s %d",
                                            "äöü 漢字 🚗", "  ",  "a very long line of text 0123456789"};
    // Some screens can only be left by typing a good name.
    const bool typesGoodName = _random.Range(0, 2) == 0;
    // Drawn even when the good name is typed, so both cases use up the same random numbers. "Ada"
    // comes in 7 of 12 cases: half of all, and a sixth of the other half.
    const int any = _random.Range(0, static_cast<int>(std::size(Texts)));
    const char* text = typesGoodName ? GoodName : Texts[any];
    Note(std::string("type ") + text);
    ClearField();
    Send(InputEvent::Kind::Text, {}, Key::None, text);
}

// Drives, mostly to the finish: that is where the most happens.
void Monkey::Drive() {
    if (World::Instance().SceneName() != Gval::RaceSceneName) return;
    Note("drive");
    // The driver stays on the monkey's object and is used again by later drives; OnFrame switches
    // it off when the drive is over. If the monkey's time ends first, the game quits in the middle
    // of the drive.
    Owner().GetOrAdd<KeyDriver>().SetEnabled(true);
    const double end = Time::UnscaledNow() + static_cast<double>(_random.Range(5.0f, 150.0f));
    _driveUntil = end;
    _next = end;             // until then, the monkey does nothing else
    _standstillSince = end;  // a drive is no standstill
}

void Monkey::Resize() {
    const Vector2 size = Sizes[_random.Range(0, static_cast<int>(std::size(Sizes)))];
    Note("resize " + std::to_string(static_cast<int>(size.X)));
    Window::Resize(static_cast<int>(size.X), static_cast<int>(size.Y));
}

void Monkey::LookAway() {
    Note("look away");
    World::Instance().SetFocused(false);
    _isLookingAway = true;
    _next = Time::UnscaledNow() + static_cast<double>(_random.Range(0.1f, 5.0f));  // then OnFrame gives the focus back
}

void Monkey::Hide() {
    Note("hide");
    // Pauses and resumes with no frame in between. Unlike a window that is really hidden, this
    // neither mutes the sound nor rests the renderer.
    World::Instance().SetPaused(true);
    World::Instance().SetPaused(false);
}

}  // namespace vexa
