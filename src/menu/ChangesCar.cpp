#include "engine/scene/Call.h"
#include "menu/ViewCollection.h"

namespace vexa {

// Opens the garage from a page that shows the player's car. When he has chosen another car there, the page opens again.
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
