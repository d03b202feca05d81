/*
 * Lets the pause menu edit one car part through three rows: manufacturer, tier and level.
 * OnEnabled gives each row a range, a getter, a setter and a text, all working on partData, which
 * GetPartData hands out.
 */
#include "debug/InGameTuneCar.h"

#include "debug/TuningRow.h"

namespace vexa {

static RegisterComponent<InGameTuneCar> registered("InGameTuneCar");

CarPartData& InGameTuneCar::GetPartData() {
    // Copied at each call, so a changed inspCarPartType takes effect here.
    partData.CarPartType = inspCarPartType;
    return partData;
}

void InGameTuneCar::OnEnabled() {
    // Indexed by the value of PartQuality; the range 0 to 5 below matches these six names.
    static constexpr const char* Qualities[] = {"Rust", "Iron", "Steel", "Chrome", "Titanium", "Carbon"};
    // The cast cuts off fractions: 2.9 becomes 2.
    const auto whole = [](int& field) { return [&field](float value) { field = static_cast<int>(value); }; };
    const auto number = [](float value) { return std::to_string(static_cast<int>(value)); };
    const auto read = [](const int& field) { return [&field] { return static_cast<float>(field); }; };
    TuningRow::Fill(*Rows, {
                               {"Manufacturer", 0, 5, [this] { return static_cast<float>(partData.PartQuality); },
                                [this](float value) { partData.PartQuality = static_cast<PartQuality>(value); },
                                [](float value) { return std::string(Qualities[static_cast<int>(value)]); }},
                               {"Tier", 0, 2, read(partData.ItemTier), whole(partData.ItemTier), number},
                               {"Level", 0, 10, read(partData.Level), whole(partData.Level), number},
                           });
}

}  // namespace vexa
