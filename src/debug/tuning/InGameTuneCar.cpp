#include "debug/tuning/InGameTuneCar.h"

namespace vexa {

static RegisterComponent<InGameTuneCar> registered("InGameTuneCar");

CarPartData& InGameTuneCar::GetPartData() {
    _partData.CarPartType = inspCarPartType;
    return _partData;
}

void InGameTuneCar::OnCreated() {
    // These rows have no label. Instead, the text beside the slider says what the slider sets, as in "Tier 2".
    constexpr const char* NoLabel = "";
    const auto wholeNumber = [](const char* name, float max, int& field) {
        return TuningRow::Value{
            .Name = NoLabel,
            .Min = 0,
            .Max = max,
            .Get = [&field] { return static_cast<float>(field); },
            .Set = [&field](float value) { field = static_cast<int>(value); },
            .Print = [name](float value) { return name + std::to_string(static_cast<int>(value)); }};
    };
    // In spite of its name, the row Manufacturer chooses the part's quality.
    constexpr auto best = static_cast<float>(PartQuality::Carbon);
    Manufacturer->Bind({.Name = NoLabel,
                        .Min = 0,
                        .Max = best,
                        .Get = [this] { return static_cast<float>(_partData.PartQuality); },
                        .Set = [this](float value) { _partData.PartQuality = static_cast<PartQuality>(value); },
                        .Print = [](float value) { return ValueName(static_cast<PartQuality>(value)); }});
    Tier->Bind(wholeNumber("Tier ", 2, _partData.ItemTier));
    Level->Bind(wholeNumber("Level ", 10, _partData.Level));
}

}  // namespace vexa
