#include "menu/main/OpensPage.h"

#include "engine/scene/Call.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"

namespace vexa {

static const RegisterComponent<OpensPage> registered("OpensPage");
static const RegisterCall<&OpensPage::Open> opens("OpensPage.Open");

void OpensPage::Open() {
    MenuController* menu = MenuController::Instance();
    // A button may be touched twice. The second time, its page lies over the main screen already, and to open it again
    // would throw.
    const bool isMainScreenOnTop = menu && menu->MainScreen->IsPageOpen();
    if (isMainScreenOnTop && Page) menu->SetActiveState(Page);
}

}  // namespace vexa
