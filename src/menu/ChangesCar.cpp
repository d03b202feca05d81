#include "engine/scene/Call.h"
#include "menu/ViewCollection.h"

namespace vexa {

// Belongs to a page that names the player's car, and opens the garage from there. When the player has chosen another
// car, the page opens again.
class ChangesCar : public Component {
public:
    Ref<StateBase> Page;
    Ref<ViewCollection> Garage;

    void Open() {
        if (Page->State == StateBase::StateActive) Garage->ChooseCarFor(*Page);
    }

    static void Describe(auto& type) {
        type.Field("Page", &ChangesCar::Page);
        type.Field("Garage", &ChangesCar::Garage);
    }
};

static const RegisterComponent<ChangesCar> registered("ChangesCar");
static const RegisterCall<&ChangesCar::Open> opens("ChangesCar.Open");

}  // namespace vexa
