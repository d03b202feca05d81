#pragma once

#include "core/UseEngine.h"

namespace engine {
class Text;
}

namespace vexa {

// Shows how the server's clock runs towards a moment.
class TimeUtilsTester : public Component {
public:
    std::int64_t finishTime = 0;  // unix seconds

    void OnStart() override;
    void CountDown();

    static void Describe(auto& type) { type.Field("finishTime", &TimeUtilsTester::finishTime); }

private:
    Routine Run();
};

}  // namespace vexa
