#include "menu/main/OpensPage.h"

#include "engine/scene/Call.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"

namespace vexa {

static const RegisterComponent<OpensPage> registered("OpensPage");
static const RegisterCall<&OpensPage::Open> opens("OpensPage.Open");

void OpensPage::Open() {
    MenuController* menu = MenuController::Instance();
    // A touch that comes when another screen already lies over the menu's pages opens nothing.
    if (menu && Page && menu->MainScreen->IsPageOpen()) menu->SetActiveState(Page);
}

}  // namespace vexa
