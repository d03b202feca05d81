#include "engine/scene/Call.h"
#include "menu/ViewCollection.h"

namespace vexa {

// On a page that names the player's car: lets him choose another one in the garage, which then leads back to the page.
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
