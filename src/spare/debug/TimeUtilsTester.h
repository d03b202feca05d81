#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shows on its object's text how long it is until `finishTime`.
class TimeUtilsTester : public Component {
public:
    std::int64_t finishTime = 0;  // unix seconds

    void OnStart() override;
    void CountDown();  // shows the time that is left now

    static void Describe(auto& type) { type.Field("finishTime", &TimeUtilsTester::finishTime); }

private:
    Routine Run();
};

}  // namespace vexa
