#pragma once

#include "engine/ui/Image.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

struct OpponentData;

// A mark that floats above a car and shows the car's place. The player's own car has an arrow instead, which comes down
// as the countdown begins. The mark stands on a canvas, at the point of the screen where its car is.
class InRacePlayerInfoPanel : public Component {
public:
    enum class MarkerState { Start, Move, Finish };  // before, while and after the arrow comes down

    Ref<Object> inspContainer;
    Ref<Rect> PlayerMarker;  // the arrow
    Ref<Image> inspPositionDisplay;
    // Sprites by place and by event tier, from 1 on. Places and tiers beyond the list's end have the sprite at index 0.
    std::vector<std::string> ordinalNumbers, eventTierIcons;
    float Height = 1.15f;      // metres above the car: just over its roof
    float FullSizeUntil = 14;  // metres from the camera; farther away it gets smaller
    float ShownFrom = 7;       // metres from the camera; above a nearer car there is no room for a mark
    float HiddenFrom = 90;     // metres from the camera
    bool IsLocal = false;
    MarkerState State = MarkerState::Start;
    bool liveSpriteUpdate = true;  // false for a ghost: it shows an event tier, which never changes

    void Init(CarBaseData& car, bool isLocal);
    // For a ghost: shows the event tier of its driver instead of a place. A driver without a tier has no mark.
    void Init(CarBaseData& car, bool isLocal, const OpponentData* opponentData);
    void MoveArrow() { State = MarkerState::Move; }

    void OnFrame() override;
    void OnLateFrame() override;

    static void Describe(auto& type) {
        using I = InRacePlayerInfoPanel;
        type.Field("inspContainer", &I::inspContainer);
        type.Field("PlayerMarker", &I::PlayerMarker);
        type.Field("inspPositionDisplay", &I::inspPositionDisplay);
        type.Field("ordinalNumbers", &I::ordinalNumbers);
        type.Field("eventTierIcons", &I::eventTierIcons);
        type.Field("Height", &I::Height);
        type.Field("FullSizeUntil", &I::FullSizeUntil);
        type.Field("ShownFrom", &I::ShownFrom);
        type.Field("HiddenFrom", &I::HiddenFrom);
    }

private:
    void ShowPlace();
    // Moves `position` up until this mark touches no mark of a nearer car. In canvas units.
    Vector2 ClearOfNearer(Vector2 position) const;
    // The mark's opacity: 0 where the list of places would cover it, 1 where the list is far enough from it.
    float OpacityBesideList(const Rect& mark) const;

    // True while a bridge lies between the camera and the car.
    bool IsBehindBridge(Vector3 eye) const;
    void UpdateOpacity(bool isBehindBridge);

    Ref<CarBaseData> carData;
    std::vector<Ref<Rect>> _lists;       // the lists of places; the race shows one of them
    Vector2 TargetPlayerMarkerPosition;  // where the arrow comes down to, before it fades
    bool markerInitialized = false;
    int _shownPlace = -1;  // -1 until one is shown
    float _distance = 0;   // metres from the camera; 0 while the mark shows no place or tier
    float _opacity = 1;    // falls to 0 when a rival is behind a bridge, or when the player's arrow has come down
};

}  // namespace vexa
