#pragma once

#include "menu/StateMainScreenViewBase.h"

namespace engine {
class Text;
}

namespace vexa {

class CarUpgradeController;
struct InventoryCarData;

// The page with all cars of the game: the player's own first, the strongest at the front, then those that he has
// still to find.
class ViewCollection : public StateMainScreenViewBase {
public:
    Ref<Object> Grid;
    Ref<CarUpgradeController> CarPage;
    Ref<Text> CountLabel;
    std::string CardTemplate = "widgets/card";

    void Refresh() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("Grid", &ViewCollection::Grid);
        type.Field("CarPage", &ViewCollection::CarPage);
        type.Field("CountLabel", &ViewCollection::CountLabel);
        type.Field("CardTemplate", &ViewCollection::CardTemplate);
    }

private:
    void Open(const std::shared_ptr<InventoryCarData>& car);
};

}  // namespace vexa
