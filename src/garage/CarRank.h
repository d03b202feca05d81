#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct InventoryCarData;
class UIRankIcon;

// The rank that a car has won, and its trophies towards the next.
class CarRank : public Component {
public:
    Ref<UIRankIcon> Badge;
    Ref<Image> Fill;
    Ref<Text> RankName;  // optional
    Ref<Text> Trophies;

    void Show(const InventoryCarData& car);

    static void Describe(auto& type) {
        type.Field("Badge", &CarRank::Badge);
        type.Field("Fill", &CarRank::Fill);
        type.Field("RankName", &CarRank::RankName);
        type.Field("Trophies", &CarRank::Trophies);
    }
};

}  // namespace vexa
