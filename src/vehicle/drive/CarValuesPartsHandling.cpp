#include "vehicle/drive/CarValuesPartsHandling.h"

#include "backend/GameConfig.h"

namespace vexa {

int CarValuesPartsHandling::StatsMin() { return GameConfig::BuildGeneral.BuildAttributeMinimum; }

int CarValuesPartsHandling::StatsMax() { return GameConfig::BuildGeneral.BuildAttributeMaximum; }

// False when no configuration was read. Then all factors are 1, and a car drives as its model is authored.
static bool HasRange() { return CarValuesPartsHandling::StatsMax() > CarValuesPartsHandling::StatsMin(); }

static float MapAttribute(int attribute, float least, float most) {
    if (!HasRange()) return 1;
    return MapToClamped(static_cast<float>(attribute), static_cast<float>(CarValuesPartsHandling::StatsMin()),
                        static_cast<float>(CarValuesPartsHandling::StatsMax()), least, most);
}

float CarValuesPartsHandling::GetSpeedValue() const {
    const BuildGeneralDTO& range = GameConfig::BuildGeneral;
    return MapAttribute(Attributes.Speed, range.BuildSpeedMinimum, range.BuildSpeedMaximum);
}

float CarValuesPartsHandling::GetTopSpeed(const CarValues& model) const {
    // The curve runs over speeds: the `Time` of a key is in km/h.
    return model.NewSpeedCurve.Keys.empty() ? 0 : model.NewSpeedCurve.Keys.back().Time * GetSpeedValue();
}

float CarValuesPartsHandling::GetUntunedTopSpeed(const CarValues& model) {
    CarValuesPartsHandling untuned;
    untuned.Attributes.Speed = model.Speed;
    return untuned.GetTopSpeed(model);
}

float CarValuesPartsHandling::GetAccelerationValue() const {
    const BuildGeneralDTO& range = GameConfig::BuildGeneral;
    return MapAttribute(Attributes.Acceleration, range.BuildAccelerationMinimum, range.BuildAccelerationMaximum);
}

float CarValuesPartsHandling::GetHandlingValue() const {
    const BuildGeneralDTO& range = GameConfig::BuildGeneral;
    return MapAttribute(Attributes.Handling, range.BuildHandlingMinimum, range.BuildHandlingMaximum);
}

float CarValuesPartsHandling::GetBoostValue() const {
    if (!HasRange()) return 1;
    const BuildGeneralDTO& range = GameConfig::BuildGeneral;
    // Unlike the other factors, this one goes on changing outside the range.
    return MapTo(static_cast<float>(Attributes.Boost), static_cast<float>(StatsMin()), static_cast<float>(StatsMax()),
                 range.BuildBoostMinimum, range.BuildBoostMaximum);
}

}  // namespace vexa
