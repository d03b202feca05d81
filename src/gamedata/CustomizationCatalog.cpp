/*
 * Checks whether the player has the trophies for a paint or skin, works out how a paint looks in
 * drawn pictures, and picks paints from the catalog. Lookups by id or by colour scan AllColors
 * from the front, so the first match wins. The pointers they hand out point into that vector and
 * hold only as long as it doesn't change.
 */
#include "gamedata/CustomizationCatalog.h"

#include <algorithm>
#include <cmath>

#include "core/ports/SignedInPlayer.h"
#include "engine/base/Random.h"
#include "gamedata/RacingLeague.h"

namespace vexa {

bool CustomizationAssetData::IsUnlocked() const {
    if (UnlockType == vexa::UnlockType::Career) return Ask<SignedInPlayer>().CareerTrophies() >= UnlockTrophies;
    // Without a league, the question is put with an empty id. An answer without a value counts as
    // locked.
    const auto trophies = Ask<SignedInPlayer>().LeagueTrophies(League ? League->Id : "");
    return trophies && *trophies >= UnlockTrophies;
}

Color PaintInSun(Color paint) {
    constexpr float Sun = 1.27f, Richness = 1.16f;
    // White paint gets less light, so that it isn't burnt out.
    const float white = std::min({paint.R, paint.G, paint.B});
    // Pure white is multiplied by 1.27 * sqrt(0.48), about 0.88. A paint with one channel at 0
    // gets the full 1.27, and KeepHue later dims what exceeds 1.
    const Color lit = paint * (Sun * std::sqrt(1 - 0.52f * white * white));
    const float grey = lit.R * 0.3f + lit.G * 0.7f;  // as bright as the colour; blue hardly counts
    // Moving a channel away from grey can push it below 0, hence the floor.
    const auto enrich = [grey](float part) { return std::max(grey + (part - grey) * Richness, 0.0f); };
    Color rich = KeepHue({enrich(lit.R), enrich(lit.G), enrich(lit.B), 1});
    rich.A = paint.A;
    return rich;
}

const ColorAssetData* CustomizationCatalog::FindColor(std::string_view id) const {
    const auto found = std::ranges::find(AllColors, id, &ColorAssetData::Id);
    return found == AllColors.end() ? nullptr : &*found;
}

const ColorAssetData* CustomizationCatalog::GetCustomization(const std::string& id) const {
    if (const ColorAssetData* color = FindColor(id)) return color;
    LogWarning("Could not find color/splatmap in customization catalog");
    return nullptr;
}

std::vector<std::string> CustomizationCatalog::GetRandomColors(int amount) const {
    std::vector<std::string> ids;
    for (int i = 0; i < amount && !AllColors.empty(); ++i) ids.push_back(Random::Shared().Pick(AllColors).Id);
    return ids;
}

std::string CustomizationCatalog::FindColorIdWithColor(Color color) const {
    const auto near = [](float a, float b) { return std::abs(a - b) < 1e-4f; };
    for (const ColorAssetData& paint : AllColors)
        if (near(paint.Color.R, color.R) && near(paint.Color.G, color.G) && near(paint.Color.B, color.B) &&
            near(paint.Color.A, color.A))
            return paint.Id;
    return {};
}

}  // namespace vexa
