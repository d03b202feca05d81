#include "menu/main/OpensPage.h"

#include "engine/scene/Call.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"

namespace vexa {

static const RegisterComponent<OpensPage> registered("OpensPage");
static const RegisterCall<&OpensPage::Open> opens("OpensPage.Open");

void OpensPage::Open() {
    MenuController* menu = MenuController::Instance();
    // The main screen has pages of its own. None of them counts as open while another screen covers the menu: a touch
    // that comes then opens nothing.
    const bool isMenuOnTop = menu && menu->MainScreen->IsPageOpen();
    if (isMenuOnTop && Page) menu->SetActiveState(Page);
}

}  // namespace vexa
