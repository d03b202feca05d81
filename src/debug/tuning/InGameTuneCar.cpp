#include "debug/tuning/InGameTuneCar.h"

namespace vexa {

static RegisterComponent<InGameTuneCar> registered("InGameTuneCar");

CarPartData& InGameTuneCar::GetPartData() {
    _partData.CarPartType = inspCarPartType;
    return _partData;
}

void InGameTuneCar::OnCreated() {
    const auto count = [](const char* name, float max, int& field) {
        return TuningRow::Value{name,
                                0,
                                max,
                                [&field] { return static_cast<float>(field); },
                                [&field](float value) { field = static_cast<int>(value); },
                                [name](float value) { return name + std::to_string(static_cast<int>(value)); }};
    };
    // In spite of its name, this row chooses the part's quality.
    constexpr auto best = static_cast<float>(PartQuality::Carbon);
    Manufacturer->Bind({"", 0, best, [this] { return static_cast<float>(_partData.PartQuality); },
                        [this](float value) { _partData.PartQuality = static_cast<PartQuality>(value); },
                        [](float value) { return MemberName(static_cast<PartQuality>(value)); }});
    Tier->Bind(count("Tier ", 2, _partData.ItemTier));
    Level->Bind(count("Level ", 10, _partData.Level));
}

}  // namespace vexa
