/*
 * Shows and hides groups of preview objects. Initialize picks them by race type and the button
 * picks one by index, both through ShowOnly. That also sets the button's icon from CurrentIndex,
 * so the index must be set before the call.
 */
#include "spare/menu/RacePreviewRightPanel.h"

#include "engine/scene/Call.h"
#include "engine/ui/Image.h"

namespace vexa {

static const RegisterComponent<RacePreviewRightPanel> registered("RacePreviewRightPanel");
static const RegisterCall<&RacePreviewRightPanel::OnChangeButtonPressed> changes("RacePreviewRightPanel.Change");

void RacePreviewRightPanel::Initialize(RaceType raceType) {
    const auto isOfRace = [&](int group) { return Groups[static_cast<std::size_t>(group)].Type == raceType; };
    // Ends at the last group of the type, and the first press goes on from there. If none fits,
    // the index stays and all groups are hidden.
    for (int i = 0; i < std::ssize(Groups); ++i)
        if (isOfRace(i)) CurrentIndex = i;
    ShowOnly(isOfRace);
}

void RacePreviewRightPanel::OnChangeButtonPressed() {
    if (Groups.empty()) return;
    CurrentIndex = (CurrentIndex + 1) % static_cast<int>(Groups.size());
    ShowOnly([this](int group) { return group == CurrentIndex; });
}

const std::string& RacePreviewRightPanel::GetNextIcon() const {
    // With three groups and index 2 this is 3 % 3 = 0, the first again. The list must not be
    // empty.
    return Groups[static_cast<std::size_t>(CurrentIndex + 1) % Groups.size()].Sprite;
}

void RacePreviewRightPanel::ShowOnly(const std::function<bool(int group)>& isShown) {
    // Hides first and shows afterwards, so that an object which belongs to a hidden group and a shown one is seen.
    for (const bool shown : {false, true})
        for (int i = 0; i < std::ssize(Groups); ++i)
            if (isShown(i) == shown)
                for (const Ref<Object>& object : Groups[static_cast<std::size_t>(i)].Objects) object->SetActive(shown);
    if (ChangeIcon && !Groups.empty()) ChangeIcon->Sprite = GetNextIcon();
}

}  // namespace vexa
