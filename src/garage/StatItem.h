#pragma once

#include <functional>
#include <vector>

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// One attribute as a bar, with what a next level or another part would change.
class StatItem : public Component {
public:
    Ref<Text> Value;
    Ref<Text> Gain;
    Ref<Image> Fill;
    Ref<Image> GainFill;         // shows beyond the fill
    int PartAttributeScale = 1;  // what fills the bar of a part; parts are far below cars

    // Of a car with its parts; the effect is what the next level or another part would change, for better or worse.
    void UpdateItem(int buildAttributeValue, int effectValue);
    // Of a part by itself.
    void UpdatePartItem(int partAttributeValue, int effectValue);
    // The next value stands there at once.
    void Clear() { _shown = -1; }

    // Points of a bar on which each tier of values takes its own share, so that small cards differ visibly too.
    static int ConvertAttributeValueToTieredValue(int attributeValue, const std::vector<int>& attributeTierMaxes,
                                                  const std::vector<float>& attributePercentages, int targetMax = -1);

    static void Describe(auto& type) {
        type.Field("Value", &StatItem::Value);
        type.Field("Gain", &StatItem::Gain);
        type.Field("Fill", &StatItem::Fill);
        type.Field("GainFill", &StatItem::GainFill);
        type.Field("PartAttributeScale", &StatItem::PartAttributeScale);
    }

private:
    void Show(int value, int effect, const std::function<float(int)>& fillOf);

    int _shown = -1;
};

}  // namespace vexa
