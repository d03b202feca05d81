#include "track/display/TrackPicture.h"

#include <map>

#include "core/widgets/ReadPhotograph.h"
#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"

namespace vexa {

static RegisterComponent<TrackPicture> registered("TrackPicture");

std::filesystem::path TrackPicture::OwnFile(const std::string& id) {
    return Files::Data() / ("picture_" + id + ".png");
}

void TrackPicture::SetTrack(const std::string& id) {
    // The picture of an own track is read each time: it changes with the track.
    if (const auto own = Files::IsSafeName(id) ? Files::Read(OwnFile(id)) : std::nullopt) {
        Source = Texture::FromPng(*own);
        return;
    }
    static std::map<std::string, std::shared_ptr<Texture>> pictures;
    const auto [picture, isNew] = pictures.try_emplace(id);
    if (isNew && Files::IsSafeName(id)) picture->second = ReadPhotograph(id);
    Source = picture->second;
}

}  // namespace vexa
