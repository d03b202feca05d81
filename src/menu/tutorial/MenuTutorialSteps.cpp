#include "engine/ui/Button.h"
#include "progression/tutorial/TutorialStage.h"
#include "store/LootGrants.h"
#include "store/LootScreen.h"
#include "store/crates/UILootBoxItem.h"

namespace vexa {

// When the player goes on, the button that the step points at is pressed.
class TutorialStepQuickRace : public TutorialStep {
public:
    void OnTrigger(TutorialStage&) override {
        CompletionAction = [this] {
            if (!inspHighlightTargets.empty()) inspHighlightTargets.front()->Owner().Get<Button>()->Click();
        };
    }
};

enum class LootOpeningSteps { Introduction, Introduction2, TapBoxUnlock, TapBoxOpen };
inline constexpr std::string_view LootOpeningStepsNames[] = {"Introduction", "Introduction2", "TapBoxUnlock",
                                                             "TapBoxOpen"};
constexpr std::span<const std::string_view> NamesOf(LootOpeningSteps) { return LootOpeningStepsNames; }

// The first crate is a gift, in a slot of the race page. If the game is closed before the player has opened it, the
// crate lies there again at the next start.
class TutorialStepChestOpening : public TutorialStep {
public:
    LootOpeningSteps Step = LootOpeningSteps::Introduction;

    void OnTrigger(TutorialStage&) override {
        auto* slot =
            inspHighlightTargets.empty() ? nullptr : inspHighlightTargets.front()->Owner().Get<UILootBoxItem>();
        if (slot) slot->SetGift(true);
        if (Step != LootOpeningSteps::TapBoxOpen) return;
        CompletionAction = [slot = Ref<UILootBoxItem>(slot)] {
            if (slot) slot->SetGift(false);
            Ask<LootScreen>().Show(OpenWelcomeChest());
        };
    }

    static void Describe(auto& type) {
        TutorialStep::Describe(type);
        type.Field("Step", &TutorialStepChestOpening::Step);
    }
};

static const RegisterComponent<TutorialStepQuickRace> quickRaceStep("TutorialStepQuickRace");
static const RegisterComponent<TutorialStepChestOpening> chestOpening("TutorialStepChestOpening");

}  // namespace vexa
