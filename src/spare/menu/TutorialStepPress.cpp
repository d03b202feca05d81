/*
 * Carries out tutorial steps that press or scroll to something found by its path in the scene.
 * TutorialStepPress waits in a routine until Find succeeds, highlights the result and presses it
 * from CompletionAction; its subclass changes only Choose, the last part of the search.
 */
#include "spare/menu/TutorialStepPress.h"

#include "engine/ui/ScrollView.h"
#include "engine/ui/Selectable.h"
#include "gamedata/InventoryCardData.h"
#include "garage/UICard.h"

namespace vexa {

static const RegisterComponent<TutorialStepPress> registered("TutorialStepPress");
static const RegisterComponent<TutorialStepEngineCard> registeredCard("TutorialStepEngineCard");
static const RegisterComponent<TutorialStepScroll> registeredScroll("TutorialStepScroll");

static Object* FindInScene(std::string_view path) {
    // An inactive match doesn't end the search, as the same path may be active below another root.
    for (const Object* root : World::Instance().Roots())
        if (Object* found = root->Find(path); found && found->IsActive()) return found;
    return nullptr;
}

void TutorialStepPress::OnTrigger(TutorialStage&) {
    inspHighlightTargets.clear();
    // The player's tap only ends the step. This presses the button for him.
    CompletionAction = [this] {
        // Searches again, as the button may have changed or gone since it was highlighted; if it
        // is gone, nothing is pressed.
        if (Selectable* control = Find()) control->OnPointerClick({});
    };
    Start(PointAtTarget());
}

Routine TutorialStepPress::PointAtTarget() {
    while (!Find()) co_await NextFrame();  // the player may still have to open the button's page
    // No frame passes after the loop's last Find, so this one finds the button, too.
    inspHighlightTargets = {Find()->Owner().Get<Rect>()};
}

Selectable* TutorialStepPress::Find() const {
    Object* target = FindInScene(Target);
    return target ? Choose(*target) : nullptr;
}

Selectable* TutorialStepPress::Choose(Object& target) const {
    const Object* below = Named.empty() ? &target : target.FindDeep(Named);
    return below && below->IsActive() ? below->GetInChildren<Selectable>() : nullptr;
}

Selectable* TutorialStepEngineCard::Choose(Object& target) const {
    for (const UICard* card : target.GetAllInChildren<UICard>()) {
        const auto& stack = card->StackData();
        if (stack && stack->BaseData()->Type == CarPartType::Engine && stack->CanUpgrade())
            return card->Owner().Get<Selectable>();
    }
    // Makes Find fail, so the step goes on waiting until an engine can be upgraded.
    return nullptr;
}

void TutorialStepScroll::OnTrigger(TutorialStage&) {
    const Object* target = FindInScene(Target);
    // Unlike a press, this doesn't wait: without an active target nothing scrolls.
    if (!target) return;
    for (const Object* above = target->Parent(); above; above = above->Parent())
        if (auto* list = above->Get<ScrollView>()) return list->ScrollTo(*target->Get<Rect>(), 0.3f);  // seconds
}

}  // namespace vexa
