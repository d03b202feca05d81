#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "core/widgets/ProgressBar.h"

namespace vexa {

enum class Attributes { Speed, Acceleration, Handling, Boost };
inline constexpr std::array<std::string_view, 4> AttributesNames{"Speed", "Acceleration", "Handling", "Boost"};
constexpr std::span<const std::string_view> NamesOf(Attributes) { return AttributesNames; }

// Shows one attribute of a car or a part as a bar. The bar also shows by how much the attribute would change with the
// next level or another part.
class StatItem : public Component {
public:
    std::string SkinData = "skins/attribute-item";
    Attributes MyAttribute = Attributes::Speed;
    Ref<ProgressBar> inspProgressBar;
    Ref<Image> inspIcon;
    Ref<Image> inspIconBase;
    Ref<Text> inspAttributeLabel;
    // UpdatePartItem shows a full bar at this value. Cars have a scale of their own, as their values are far higher.
    int PartAttributeScale = 1;

    // Shows an attribute of a car with its parts, on a scale that runs evenly from the lowest value to the highest.
    // `effectValue` is by how much another part would change it; below 0 the attribute would get worse.
    void UpdateItem(int buildAttributeValue, int effectValue);
    // Shows an attribute of a car on the page where its level rises. There the scale is divided into tiers, so that
    // each level is seen.
    void UpdateCarItem(int carAttributeValue, int effectValue);
    // Shows an attribute of a part by itself.
    void UpdatePartItem(int partAttributeValue, int effectValue);
    // Empties the bar and forgets the shown value: the next one appears without an animation.
    void Clear();

    void OnCreated() override;

    // Returns how many points of the bar a value fills. The whole bar has `barPoints` points. If `barPoints` is left
    // out, the bar has as many points as the highest value.
    //
    // The values are divided into tiers: `tierMaxes` has the highest value of each tier, and `tierShares` the share of
    // the bar that the tier takes up. The shares add up to 1. A tier of few values can take up as much of the bar as a
    // tier of many, so that small differences in it are seen.
    static int ConvertAttributeValueToTieredValue(int value, const std::vector<int>& tierMaxes,
                                                  const std::vector<float>& tierShares, int barPoints = -1);

    static void Describe(auto& type) {
        type.Field("SkinData", &StatItem::SkinData);
        type.Field("MyAttribute", &StatItem::MyAttribute);
        type.Field("inspProgressBar", &StatItem::inspProgressBar);
        type.Field("inspIcon", &StatItem::inspIcon);
        type.Field("inspIconBase", &StatItem::inspIconBase);
        type.Field("inspAttributeLabel", &StatItem::inspAttributeLabel);
        type.Field("PartAttributeScale", &StatItem::PartAttributeScale);
    }

private:
    void Show(int value, int effect, const std::function<float(int)>& fillOf);

    int _shown = -1;
};

}  // namespace vexa
