#pragma once

#include <memory>

#include "core/UseEngine.h"
#include "protocol/RaceType.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct RaceObject;

// Prepares a preview for a race that its caller has chosen, in place of the cup's next one.
class RacePreviewSetUp : public Component {
public:
    Ref<Text> inspTextRaceInfo;
    Ref<Image> InspPreviewImage;  // of the landscape

    // Makes `leagueId` the active league, or the first league when the id is empty. When `nextRace` is null, the
    // preview says that there is no race, hides the buttons that start one, and calls `onError`, which must be
    // given.
    void Initialize(RaceType raceType, const std::shared_ptr<RaceObject>& nextRace, const std::string& leagueId,
                    std::function<void()> onPlayMatch, const std::function<void()>& onError);

    static void Describe(auto& type) {
        type.Field("inspTextRaceInfo", &RacePreviewSetUp::inspTextRaceInfo);
        type.Field("InspPreviewImage", &RacePreviewSetUp::InspPreviewImage);
    }
};

}  // namespace vexa
