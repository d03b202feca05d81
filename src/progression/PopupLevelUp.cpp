#include "progression/PopupLevelUp.h"

#include "core/sound/SoundManager.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Animator.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterPopup<PopupLevelUp> registered("PopupLevelUp", "popups/level-up");
static RegisterCall<&PopupLevelUp::OnContinueButtonClicked> continueCall("PopupLevelUp.Continue");
static RegisterCall<&PopupLevelUp::OnChangeLevelAnimationEvent> changeCall("PopupLevelUp.ChangeLevel");

void PopupLevelUp::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupLevelUpContent>(content);
    Driver->Sprite = MasterCatalog::SpriteCatalog().CurrentAvatar();
    inspPlayerLvl->Value = std::to_string(_content.OldLvl);
    inspContinueButton->SetActive(false);
    for (const Ref<Object>& reward : inspLevelRewards) reward->SetActive(false);
}

void PopupLevelUp::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    // Initialize has hidden the button, and this animation shows it. By itself, the animation would play only when the
    // popup opens for the first time.
    Owner().Get<Animator>()->Play("Open");
}

void PopupLevelUp::OnChangeLevelAnimationEvent() {
    const int gained = _content.NewLvl - _content.OldLvl;
    // The template makes the title's letters 64 units high and scales them down, so the number is only a little taller.
    inspLevelUpLabel->Value =
        Localization::Translate("Popup/Level Up/Title") + (gained < 2 ? "" : "<size=80>x" + std::to_string(gained));
    inspPlayerLvl->Value = std::to_string(_content.NewLvl);
    SoundManager::PlayUISound("UI_main_levelup");
    PunchScale(inspPlayerLvl->Owner(), {0.5f, 0.5f, 0}, 0.5f, 4, 0.6f);

    // Pictures of what the level brings pop up one after the other. The template has none yet.
    Sequence rewards;
    for (std::size_t i = 0; i < inspLevelRewards.size(); ++i) {
        Object& reward = *inspLevelRewards[i].Get();
        reward.SetLocalScale({});
        reward.SetActive(true);
        const float delay = 0.1f * static_cast<float>(i);
        rewards.Insert(0.6f + delay, Scale(reward, 1, 0.2f).SetEase(Ease::InOutQuad));
        rewards.Insert(0.8f + delay, PunchScale(reward, {0.6f, 0.6f, 0.6f}, 0.3f, 2, 0.6f));
    }
    inspContinueButton->SetActive(true);
}

}  // namespace vexa
