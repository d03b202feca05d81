#include "race/drivers/RivalPace.h"

#include <algorithm>
#include <cmath>

#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "progression/AiDifficultyCalculator.h"

namespace vexa {

static RivalPace Read() {
    const char* file = "config/rival-pace.json";
    Problems problems;
    auto pace = FromJson<RivalPace>(Files::ReadJson(Files::Content() / file), &problems);
    for (const std::string& problem : problems) LogError(std::string(file) + ": " + problem);
    return pace;
}

float RivalPace::Of(int careerTrophies, int carTrophies, float difficulty, const std::string& car) {
    static const RivalPace pace = Read();
    const auto own = std::ranges::find(pace.ByCar, car, &Correction::Car);
    return (own == pace.ByCar.end() ? 1 : own->Pace) * pace.ByCareer.At(static_cast<float>(careerTrophies)) *
           pace.ByStrength.At(AiDifficultyCalculator::OpponentFactor(0, carTrophies, 1)) *
           std::pow(difficulty, pace.ByResults);
}

}  // namespace vexa
