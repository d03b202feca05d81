#include "race/rules/GridPaints.h"

#include <algorithm>

#include "gamedata/MasterCatalog.h"

namespace vexa {

// Distances between two colours, with their red, green and blue (0..1) as coordinates.
static constexpr float LeastDifference = 0.34f;  // a rival gets a new paint if his differs less from another car's
static constexpr float AmpleDifference = 0.6f;   // all paints that differ this much are equally good

static float Difference(Color a, Color b) { return Length(Vector3{a.R - b.R, a.G - b.G, a.B - b.B}); }

static Color MainPaint(InventoryCarData& car) {
    const ColorAssetData* paint = MasterCatalog::CustomizationCatalog().FindColor(car.GetColorIds().front());
    // The model's own main paint is called CarColorRed, whatever its colour.
    return paint ? paint->Color : car.BaseCarValues()->CarColorRed;
}

// Two cars of one model look alike when they share a second paint, even if their main paints differ. So when one of the
// others is of the car's model, the car always gets a new second paint, which none of them wears.
static void KeepSecondPaintApart(InventoryCarData& car, const std::vector<InventoryCarData*>& others) {
    if (car.GetColorIds().size() < 2) return;
    std::vector<std::string> used;
    for (InventoryCarData* other : others)
        if (other->BaseCarValues() == car.BaseCarValues())
            used.insert(used.end(), other->GetColorIds().begin(), other->GetColorIds().end());
    const bool isOnlyOneOfModel = used.empty();
    if (isOnlyOneOfModel) return;
    used.push_back(car.GetColorIds().front());
    for (const ColorAssetData& paint : MasterCatalog::CustomizationCatalog().AllColors)
        if (std::ranges::find(used, paint.Id) == used.end()) {
            car.GetColorIds()[1] = paint.Id;
            return;
        }
}

void KeepPaintsApart(const std::vector<CarPartBuild*>& people, const std::vector<CarPartBuild*>& rivals) {
    std::vector<Color> taken;
    std::vector<InventoryCarData*> cars;
    const auto differenceToTaken = [&taken](Color color) {
        float least = 2;  // more than any two colours differ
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
        if (differenceToTaken(MainPaint(*rival->Car)) < LeastDifference) {
            const auto& paints = MasterCatalog::CustomizationCatalog().AllColors;
            const auto paint = std::ranges::max_element(paints, {}, [&](const ColorAssetData& each) {
                return std::min(differenceToTaken(each.Color), AmpleDifference);
            });
            if (paint != paints.end()) rival->Car->GetColorIds().front() = paint->Id;
        }
        taken.push_back(MainPaint(*rival->Car));
        KeepSecondPaintApart(*rival->Car, cars);
        cars.push_back(rival->Car.get());
    }
}

}  // namespace vexa
