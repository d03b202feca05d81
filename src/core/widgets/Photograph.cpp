#include "core/widgets/Photograph.h"

#include <map>

#include "core/widgets/ReadPhotograph.h"
#include "engine/base/Application.h"
#include "engine/graphics/Texture.h"

namespace vexa {

static RegisterComponent<Photograph> registered("Photograph");

void Photograph::OnCreated() {
    if (Application::IsHeadless()) return;
    // Scenes that follow each other share a picture; its memory is freed with the last scene that shows it.
    static std::map<std::string, std::weak_ptr<Texture>> shown;
    std::weak_ptr<Texture>& known = shown[File];
    Source = known.lock();
    if (!Source) known = Source = ReadPhotograph(File);
    SetEnabled(Source != nullptr);
    if (!Source && !Drawing.empty()) Instantiate(Drawing, Place.Get());  // stands in for the missing picture
}

}  // namespace vexa
