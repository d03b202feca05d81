#include "race/rules/GridPaints.h"

#include <algorithm>

#include "gamedata/MasterCatalog.h"

namespace vexa {

static constexpr float LeastDifference = 0.34f;  // of red, green and blue together, as a distance

static float Difference(Color a, Color b) { return Length(Vector3{a.R - b.R, a.G - b.G, a.B - b.B}); }

static Color MainPaint(InventoryCarData& car) {
    for (const ColorAssetData& paint : MasterCatalog::CustomizationCatalog().AllColors)
        if (paint.Id == car.GetColorIds().front()) return paint.Color;
    return car.BaseCarValues()->CarColorRed;
}

void KeepPaintsApart(CarPartBuild& player, const std::vector<CarPartBuild*>& rivals) {
    std::vector<Color> taken;
    const auto nearest = [&taken](Color color) {
        float least = 2;
        for (const Color other : taken) least = std::min(least, Difference(color, other));
        return least;
    };
    if (player.Car) taken.push_back(MainPaint(*player.Car));
    for (CarPartBuild* rival : rivals) {
        if (!rival->Car) continue;
        if (nearest(MainPaint(*rival->Car)) < LeastDifference) {
            const auto& paints = MasterCatalog::CustomizationCatalog().AllColors;
            const auto other = std::ranges::max_element(
                paints, {}, [&](const ColorAssetData& paint) { return std::min(nearest(paint.Color), 0.6f); });
            if (other != paints.end()) rival->Car->GetColorIds().front() = other->Id;
        }
        taken.push_back(MainPaint(*rival->Car));
    }
}

}  // namespace vexa
