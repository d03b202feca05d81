/*
 * Refreshes a countdown on its object's text once a second, starting in OnStart.
 */
#include "spare/debug/TimeUtilsTester.h"

#include "core/values/TimeUtils.h"
#include "engine/ui/text/Text.h"
#include "spare/core/DurationTexts.h"

namespace vexa {

static RegisterComponent<TimeUtilsTester> registered("TimeUtilsTester");

void TimeUtilsTester::OnStart() {
    TimeUtils::SaveServerTime(TimeUtils::UnixTimeNow());  // the device's clock stands in for the server's
    // Run counts down before its first wait, so the text is filled without a second's delay.
    Start(Run());
}

Routine TimeUtilsTester::Run() {
    while (true) {
        CountDown();
        co_await Seconds(1);
    }
}

void TimeUtilsTester::CountDown() {
    // The text is looked up each time, so one added later is still filled.
    if (auto* label = Owner().Get<Text>()) label->Value = GetTimeDDHHMMSS(TimeUtils::RemainingTime(finishTime));
}

}  // namespace vexa
