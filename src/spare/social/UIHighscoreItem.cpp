/*
 * Fills one highscore row: the place comes from the caller, the name from the record's player
 * data, and the total time is formatted as a lap time.
 */
#include "spare/social/UIHighscoreItem.h"

#include "core/values/FormattingExtensions.h"
#include "engine/ui/text/Text.h"
#include "protocol/HighscoreRecords.h"

namespace vexa {

static const RegisterComponent<UIHighscoreItem> registered("UIHighscoreItem");

void UIHighscoreItem::OnCreation(const HighscoreDTO& highscore, int position) {
    inspPositionText->Value = std::to_string(position);
    inspNameText->Value = highscore.PlayerData.PlayerName;
    inspTimeText->Value = ToLapTimeFormat(highscore.TotalTime);
}

}  // namespace vexa
