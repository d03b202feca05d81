#include "services/accounts/PopupAchievements.h"

#include <algorithm>

#include "core/popups/PopUpManager.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/text/Text.h"
#include "services/accounts/OrvelGameService.h"

namespace vexa {

static const RegisterPopup<PopupAchievements> registered("PopupAchievements", "popups/achievements");

// A row of the list.
class AchievementItem : public Component {
public:
    Ref<Image> Icon;
    Ref<Text> Label;
    Ref<ProgressBar> Progress;
    Ref<Object> Done;

    void Show(const Achievement& achievement) {
        const int progress = std::min(GameServiceProgressionManager::ProgressOf(achievement), achievement.Amount);
        // What the service knows as achieved stays so, whatever the statistics say.
        const bool isDone = progress >= achievement.Amount || OrvelGameService::Instance().IsAchieved(achievement.Id);
        Icon->Sprite = achievement.Icon;
        Label->Value = Localization::Translate("Services/Achievements/" + achievement.Id);
        Done->SetActive(isDone);
        Progress->Owner().SetActive(!isDone);
        Progress->SetProgressionInstant(static_cast<float>(progress) / static_cast<float>(achievement.Amount), progress,
                                        achievement.Amount);
    }

    static void Describe(auto& type) {
        type.Field("Icon", &AchievementItem::Icon);
        type.Field("Label", &AchievementItem::Label);
        type.Field("Progress", &AchievementItem::Progress);
        type.Field("Done", &AchievementItem::Done);
    }
};
static const RegisterComponent<AchievementItem> registeredItem("AchievementItem");

void PopupAchievements::OnCreated() {
    List->Bind = [](Object& row, int index) {
        row.Get<AchievementItem>()->Show(OrvelGameService::Instance().Achievements()[static_cast<std::size_t>(index)]);
    };
}

void PopupAchievements::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    List->Reset(static_cast<int>(OrvelGameService::Instance().Achievements().size()));
}

void ShowAchievements() { PopUpManager::ShowPage<PopupAchievements>(PopupPriority::Top); }

}  // namespace vexa
