#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Teaches a new player to drive, in his first races:
// - Each arrow button pulses until he has steered to its side.
// - The bolts are the boost's two buttons. When the boost is first full, they pulse until he uses one.
// - In some cars, sliding fills the boost. In his first car of that kind he is told so, until the boost is full.
class DrivingHints : public Component {
public:
    Ref<Object> Left, Right;
    std::vector<Ref<Object>> Bolts;
    Ref<Object> BoltNote;   // what a bolt is for, shown when the bolts begin to pulse
    Ref<Object> SlideNote;  // how a car that boosts by sliding fills its bolts

    void OnEnabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("Left", &DrivingHints::Left);
        type.Field("Right", &DrivingHints::Right);
        type.Field("Bolts", &DrivingHints::Bolts);
        type.Field("BoltNote", &DrivingHints::BoltNote);
        type.Field("SlideNote", &DrivingHints::SlideNote);
    }

private:
    void TeachSliding();
    void TeachSteering();
    void TeachBoost();
    void ShowBolts(bool on);

    Ref<Drv_CarControllerV3> _car;
    // What the player hasn't done yet.
    bool _teachesLeft = false, _teachesRight = false, _teachesBoost = false, _teachesSliding = false;
    float _noteShown = 0;  // seconds for which this race has shown BoltNote
};

}  // namespace vexa
