#include <algorithm>

#include "core/values/Gval.h"
#include "engine/ui/Button.h"
#include "menu/career/StateRaceView.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "progression/tutorial/TutorialStage.h"
#include "store/LootGrants.h"
#include "store/LootScreen.h"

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

// Only a TapBoxOpen step gives and opens a chest. The other steps just show their text.
enum class LootOpeningSteps { Introduction, Introduction2, TapBoxUnlock, TapBoxOpen };
inline constexpr std::string_view LootOpeningStepsNames[] = {"Introduction", "Introduction2", "TapBoxUnlock",
                                                             "TapBoxOpen"};
constexpr std::span<const std::string_view> NamesOf(LootOpeningSteps) { return LootOpeningStepsNames; }

// The first chest is a gift: a golden one, which holds what a newcomer needs. If the game is closed before the player
// has opened it, the chest still lies there at the next start.
class TutorialStepChestOpening : public TutorialStep {
public:
    LootOpeningSteps Step = LootOpeningSteps::Introduction;

    void OnTrigger(TutorialStage&) override {
        if (Step != LootOpeningSteps::TapBoxOpen) return;
        if (PlayerData::Self->Wallet.LootBoxData.GoldChestsUnlocked == 0) {
            PlayerWalletManager::Instance().AddLootBoxPoints(Gval::silverChestOpensPerGoldChest, LootBoxType::Gold);
            if (StateRaceView* page = StateRaceView::Instance()) page->ShowWinnings();
        }
        CompletionAction = [] {
            Wallet& wallet = PlayerData::Self->Wallet;
            int& goldChests = wallet.LootBoxData.GoldChestsUnlocked;
            goldChests = std::max(0, goldChests - 1);  // another device of the player may have opened it by now
            wallet.LootBoxDataDisplayValues.GoldChestsUnlocked = goldChests;
            Ask<LootScreen>().Show(OpenWelcomeChest());  // saves the wallet, too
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
