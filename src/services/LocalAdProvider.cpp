/*
 * Shows an advertisement on an AdScreen made for it, one at a time.
 */
#include "services/AdProvider.h"
#include "services/AdScreen.h"

namespace vexa {

bool LocalAdProvider::IsReady(AdKind, const std::string& /*placement*/) { return !AdScreen::IsShowing(); }

void LocalAdProvider::Show(AdKind kind, const std::string& /*placement*/, std::function<void(ShowResult)> onEnd) {
    // Show doesn't rely on IsReady having been asked: a second screen would replace the first in
    // `_showing`.
    Object* object = AdScreen::IsShowing() ? nullptr : Instantiate("widgets/advertisement");
    auto* screen = object ? object->Get<AdScreen>() : nullptr;
    if (!screen) return onEnd(ShowResult::Failed);
    screen->Play(kind, std::move(onEnd));
}

}  // namespace vexa
