#pragma once

#include "progression/tutorial/TutorialStep.h"

namespace vexa {

enum class PlayerProfileSteps { Congrats, Profile };
inline constexpr std::string_view PlayerProfileStepsNames[] = {"Congrats", "Profile"};
constexpr std::span<const std::string_view> NamesOf(PlayerProfileSteps) { return PlayerProfileStepsNames; }

// Asks the player for his name: after the first cup, or in the menu if he has left that cup.
class TutorialStepPlayerProfile : public TutorialStep {
public:
    PlayerProfileSteps Step = PlayerProfileSteps::Congrats;  // Congrats only speaks; Profile asks for the name

    void OnTrigger(TutorialStage& stage) override;

    static void Describe(auto& type) {
        TutorialStep::Describe(type);
        type.Field("Step", &TutorialStepPlayerProfile::Step);
    }
};

}  // namespace vexa
