#pragma once

#include "core/popups/PopupBase.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

// All achievements, with how far the player is.
class PopupAchievements : public PopupBase {
public:
    Ref<RecyclingList> List;

    void OnCreated() override;
    void Initialize(PopupBaseContent& content) override;

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("List", &PopupAchievements::List);
    }
};

// Opens the list over the current popup, which comes back afterwards.
void ShowAchievements();

}  // namespace vexa
