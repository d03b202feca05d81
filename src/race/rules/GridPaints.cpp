#include "race/rules/GridPaints.h"

#include <algorithm>

#include "gamedata/MasterCatalog.h"

namespace vexa {

static constexpr float LeastDifference = 0.34f;  // of red, green and blue together, as a distance

static float Difference(Color a, Color b) { return Length(Vector3{a.R - b.R, a.G - b.G, a.B - b.B}); }

static Color MainPaint(InventoryCarData& car) {
    const ColorAssetData* paint = MasterCatalog::CustomizationCatalog().FindColor(car.GetColorIds().front());
    return paint ? paint->Color : car.BaseCarValues()->CarColorRed;
}

// Two cars of one model whose bodies share a second colour look alike in spite of their main paints.
static void KeepSecondPaintsApart(const std::vector<InventoryCarData*>& cars) {
    const auto& paints = MasterCatalog::CustomizationCatalog().AllColors;
    InventoryCarData& newest = *cars.back();
    std::vector<std::string> used{newest.GetColorIds().front()};
    for (InventoryCarData* car : cars)
        if (car != &newest && car->BaseCarValues() == newest.BaseCarValues())
            used.insert(used.end(), car->GetColorIds().begin(), car->GetColorIds().end());
    if (used.size() == 1 || newest.GetColorIds().size() < 2) return;
    for (const ColorAssetData& paint : paints)
        if (std::ranges::find(used, paint.Id) == used.end()) {
            newest.GetColorIds()[1] = paint.Id;
            return;
        }
}

void KeepPaintsApart(const std::vector<CarPartBuild*>& people, const std::vector<CarPartBuild*>& rivals) {
    std::vector<Color> taken;
    std::vector<InventoryCarData*> cars;
    const auto nearest = [&taken](Color color) {
        float least = 2;
        for (const Color other : taken) least = std::min(least, Difference(color, other));
        return least;
    };
    for (const CarPartBuild* person : people) {
        if (!person->Car) continue;
        taken.push_back(MainPaint(*person->Car));
        cars.push_back(person->Car.get());
    }
    for (CarPartBuild* rival : rivals) {
        if (!rival->Car) continue;
        if (nearest(MainPaint(*rival->Car)) < LeastDifference) {
            const auto& paints = MasterCatalog::CustomizationCatalog().AllColors;
            const auto other = std::ranges::max_element(
                paints, {}, [&](const ColorAssetData& paint) { return std::min(nearest(paint.Color), 0.6f); });
            if (other != paints.end()) rival->Car->GetColorIds().front() = other->Id;
        }
        taken.push_back(MainPaint(*rival->Car));
        cars.push_back(rival->Car.get());
        KeepSecondPaintsApart(cars);
    }
}

}  // namespace vexa
