#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "engine/ui/Selectable.h"

namespace engine {
class InputField;
}

namespace vexa {

// Plays without sense: taps whatever can be tapped, presses keys, drives, resizes the window, looks away. It fails on
// an error in the log, on a screen with no way on, and on a state that the game must never be in.
class Monkey : public Component {
public:
    // Plays for `seconds` of game time, then ends the program.
    static Monkey& Play(int seed, float seconds);

    bool HasFailed() const { return _failed; }

    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Action {
        int Weight;
        void (Monkey::*Do)();
    };
    static const Action Actions[];

    void TapControl();
    void TapAnywhere();
    void TapTwice();
    void Drag();
    void PressBack();
    void PressKey();
    void UseArrows();
    // Returns the text field that has the focus. When none has it, taps one and returns that; null without a field.
    const InputField* FocusField() const;
    void ClearField();
    void Type();
    void Drive();
    void Resize();
    void LookAway();  // takes the focus from the game for up to 5 seconds
    void Hide();      // pauses the game, and lets it go on at once

    // The controls that a tap would reach now, by their paths.
    std::map<std::string, Selectable*> Controls() const;
    void ActSomehow();
    // The checks call Fail when they find a fault.
    void CheckWayOn(const std::map<std::string, Selectable*>& controls);
    void CheckGoods();                     // the player's money, cards and cars
    void CheckPopups();                    // the PopUpManager must know each popup that is open
    void Note(const std::string& action);  // adds to _latestActions
    void Fail(const std::string& reason);

    Random _random;
    // Moments of game time.
    double _end = 0;   // of the whole play
    double _next = 0;  // when the monkey acts again
    double _driveUntil = 0;
    // A standstill counts from here: the last moment at which something could be tapped, or the end of the last drive.
    double _standstillSince = 0;

    bool _isLookingAway = false;       // LookAway has taken the focus from the game
    std::map<std::string, int> _taps;  // how often each control was tapped, by its path
    std::deque<std::string> _latestActions;
    std::vector<std::string> _screen;  // paths of the controls before the monkey's latest action
    int _actionsWithoutChange = 0;
    std::size_t _carCount = 0;  // cars that the player had before the monkey's latest action
    // False for odd seeds: such a monkey has keys only to type and to drive, and no Escape to leave a screen.
    bool _hasKeys = true;
    std::atomic<bool> _failed = false;  // the net's thread logs errors, too
};

}  // namespace vexa
