#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Teaches a new player to drive, in his first races. Each arrow button pulses until he has steered to its side. The
// bolts, which are the boost's two buttons, pulse from when they are first full until he has used one. In his first car
// that fills its boost by sliding, he is told how, until the bolts are full.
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
    void ShowBolts(bool on);
    void TeachSliding();

    Ref<Drv_CarControllerV3> _car;
    bool _teachesLeft = false, _teachesRight = false, _teachesBoost = false, _teachesSliding = false;
    float _noteShown = 0;  // seconds for which this race has shown BoltNote
};

}  // namespace vexa
