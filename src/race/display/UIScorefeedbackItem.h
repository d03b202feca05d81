#pragma once

#include "core/UseEngine.h"
#include "core/values/StaticString.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A bubble with the points of a drift or a jump.
class UIScorefeedbackItem : public Component {
public:
    static constexpr int DriftIcon = 0, JumpIcon = 1;

    Ref<Text> ScoreText;
    Ref<Image> inspIconBase, inspIconSprite;
    bool Showing = true;  // false once the bubble has faded out

    void SetIcon(int choice);
    void UpdateScore(float points);
    void StartAnimation();
    void EndAnimation();
    void EndPushedAnimation();  // moves the bubble up; nothing calls it yet
    void DisableObject();

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("ScoreText", &UIScorefeedbackItem::ScoreText);
        type.Field("inspIconBase", &UIScorefeedbackItem::inspIconBase);
        type.Field("inspIconSprite", &UIScorefeedbackItem::inspIconSprite);
    }

private:
    int currentScore = 0;
    StaticString staticStringScore{5};  // characters
};

}  // namespace vexa
