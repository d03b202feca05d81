#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "menu/career/StateRaceView.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "progression/RewardClaims.h"
#include "progression/days/LoginDays.h"
#include "services/NotificationManager.h"

namespace vexa {

// Keeps the badges of the calendar and the mailbox on the race page up to date, and counts today as a day of play. A
// badge is a small number on a button, and says how many things wait behind that button.
class HomeNews : public Component {
public:
    Ref<NotificationIndicator> Calendar, Mail;
    int MostBadges = 3;  // that the page shows at a time
    // A player with fewer career trophies than this sees only one badge at a time.
    int TrophiesWithOneBadge = 0;
    Ref<Object> Letters;  // a quiet mark on the mailbox, when letters wait but its badge isn't shown

    void OnEnabled() override { Start(Refresh()); }

    static void Describe(auto& type) {
        type.Field("Calendar", &HomeNews::Calendar);
        type.Field("Mail", &HomeNews::Mail);
        type.Field("Letters", &HomeNews::Letters);
        type.Field("TrophiesWithOneBadge", &HomeNews::TrophiesWithOneBadge);
        type.Field("MostBadges", &HomeNews::MostBadges);
    }

private:
    Routine Refresh() {
        while (PlayerData::Self && PlayerData::Self->RewardTracks) {
            const bool hasFewTrophies = PlayerData::Self->Progression.CareerTrophies < TrophiesWithOneBadge;
            NotificationIndicator::ShowAtMost(hasFewTrophies ? 1 : MostBadges);

            LoginDays::CountToday();  // does nothing when today was counted before
            Calendar->Initialize(LoginDays::GetUnclaimedLoginRewards(PlayerData::Self->Profile.IsVIP));
            const int letters = static_cast<int>(MailRewards::Waiting().size());
            Mail->Initialize(letters);
            Letters->SetActive(letters > 0 && !Mail->Owner().ActiveSelf());

            TellOfPaidObjectives();
            co_await Seconds(1);
        }
    }

    // Objectives that were done, but not claimed, are paid at the end of their day.
    void TellOfPaidObjectives() {
        const auto* page = Owner().GetInParents<StateRaceView>();
        if (!page || !page->IsFree() || !TakeNewsOfPaidObjectives()) return;
        // On a new day, the calendar may open at the same moment. Then ShowNews waits until this page is open again.
        const auto isPageOpen = [page = Ref<const StateRaceView>(page)] {
            return page && page->State == StateBase::StateActive;
        };
        NotificationManager::ShowNews(Localization::Translate("Menu/Objectives/Paid"), isPageOpen);
    }
};

static const RegisterComponent<HomeNews> registered("HomeNews");

}  // namespace vexa
