#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "progression/RewardClaims.h"
#include "progression/days/LoginDays.h"
#include "services/NotificationManager.h"

namespace vexa {

// Keeps the badges of the calendar and the mailbox on the race page up to date, and counts today as a day of play.
class HomeNews : public Component {
public:
    Ref<NotificationIndicator> Calendar, Mail;
    Ref<Object> Letters;           // a quiet mark on the mail while its badge waits for its turn
    int TrophiesWithOneBadge = 0;  // career trophies below which one badge shows at a time
    int MostBadges = 3;            // at a time, with more trophies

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
        for (; PlayerData::Self && PlayerData::Self->RewardTracks; co_await Seconds(1)) {
            NotificationIndicator::ShowAtMost(
                PlayerData::Self->Progression.CareerTrophies < TrophiesWithOneBadge ? 1 : MostBadges);
            LoginDays::Count();  // each day only once
            Calendar->Initialize(LoginDays::GetUnclaimedLoginRewards(PlayerData::Self->Profile.IsVIP));
            const int letters = static_cast<int>(MailRewards::Waiting().size());
            Mail->Initialize(letters);
            Letters->SetActive(letters > 0 && !Mail->Owner().ActiveSelf());
            if (TakeNewsOfPaidObjectives())
                NotificationManager::ShowNews(Localization::Translate("Menu/Objectives/Paid"));
        }
    }
};

static const RegisterComponent<HomeNews> registered("HomeNews");

}  // namespace vexa
