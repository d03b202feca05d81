#include "spare/core/Startup.h"

#include "engine/base/Application.h"

namespace vexa {

static RegisterComponent<Startup> startupRegistered("Startup");
static RegisterComponent<SimpleGameController> simpleRegistered("SimpleGameController");

void Startup::OnStart() {
    Application::SetTargetFrameRate(165);  // as many as fast screens show
    After(Delay, [] { World::Instance().LoadScene("MainMenu"); });
}

}  // namespace vexa
