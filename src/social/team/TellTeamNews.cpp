/*
 * Hands the term to the notification panel; without a panel the notice is dropped.
 */
#include "social/team/TellTeamNews.h"

#include "core/popups/InGameNotificationPanel.h"

namespace vexa {

void TellTeamNews(const char* term) {
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowTranslatedNotification(term);
}

}  // namespace vexa
