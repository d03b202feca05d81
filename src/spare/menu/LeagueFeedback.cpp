#include "spare/menu/LeagueFeedback.h"

#include "core/values/EnvironmentSettings.h"
#include "engine/base/Application.h"
#include "engine/scene/Call.h"
#include "menu/main/PopupSettings.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<LeagueFeedback> registered("LeagueFeedback");
static const RegisterCall<&LeagueFeedback::OnLeagueFeedbackClicked> writes("LeagueFeedback.Write");

void LeagueFeedback::OnLeagueFeedbackClicked() {
    if (!EnvironmentSettings::Active().IsProduction) return;  // the support gets no mail from tests
    // The subject has a fixed wording, which calls the game "Skidmoor 2".
    Application::OpenUrl(PopupSettings::MailDraft("[Early Access] Skidmoor 2 Feedback", PlayerData::Self->Profile.Id));
}

}  // namespace vexa
