#pragma once

#include "core/UseEngine.h"
#include "protocol/RaceType.h"

namespace engine {
class Image;
}

namespace vexa {

// Objects of a preview that are shown together, for one kind of race.
struct PreviewGroup {
    RaceType Type = RaceType::Championship;
    std::vector<Ref<Object>> Objects;
    std::string Sprite;  // on the button, when this group comes next

    static void Describe(auto& type) {
        type.Field("Type", &PreviewGroup::Type);
        type.Field("Objects", &PreviewGroup::Objects);
        type.Field("Sprite", &PreviewGroup::Sprite);
    }
};

// Begins with all groups for the race's kind. From then on, each press of the button shows a single group: the next one
// in the list, whatever its kind.
class RacePreviewRightPanel : public Component {
public:
    std::vector<PreviewGroup> Groups;
    int CurrentIndex = 0;
    Ref<Image> ChangeIcon;

    void Initialize(RaceType raceType);
    void OnChangeButtonPressed();
    const std::string& GetNextIcon() const;

    static void Describe(auto& type) {
        type.Field("Groups", &RacePreviewRightPanel::Groups);
        type.Field("ChangeIcon", &RacePreviewRightPanel::ChangeIcon);
    }

private:
    void ShowOnly(const std::function<bool(int group)>& isShown);
};

}  // namespace vexa
