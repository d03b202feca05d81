#include "trackeditor/states/TrackObjectButton.h"

#include "core/sound/SoundManager.h"
#include "engine/input/Input.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/motion/Tween.h"
#include "track/scenery/SceneryPiece.h"
#include "trackeditor/show/ModelPicture.h"
#include "trackeditor/states/StateMoveTrackObject.h"
#include "trackeditor/states/StateObjectMode.h"

namespace vexa {

static RegisterComponent<TrackObjectButton> registered("TrackObjectButton");

void TrackObjectButton::Initialize(ObjectOnTrack& trackObject, TrackBuilder& theme) {
    _trackObject = &trackObject;
    Owner().Name = trackObject.TypeId();
    const SceneryPiece* piece = trackObject.Owner().GetInChildren<SceneryPiece>(InactiveToo);
    auto* picture = Owner().GetInChildren<ModelPicture>(InactiveToo);
    if (piece)
        picture->Show(piece->Model, theme);
    else
        picture->Owner().SetActive(false);
}

void TrackObjectButton::OnFrame() {
    if (!_isTouched) return;
    const auto& touches = Input::Touches();
    if (touches.size() != 1 || IsPointerReleased()) {
        _isTouched = false;
        return;
    }
    auto& panel = *Owner().GetInParents<ScrollView>();
    constexpr std::size_t UpperRight = 2;
    const float top = panel.Owner().Get<Rect>()->ScreenCorners()[UpperRight].Y;
    if (touches.front().Position.Y <= top) return;
    // The finger was scrolling the panel, and has left it at the top. Now it takes the thing along instead.
    panel.OnDragEnd({});
    OnDragBegin({});
}

void TrackObjectButton::OnDragBegin(const PointerEvent&) {
    _isTouched = false;
    Owner().GetInParents<StateObjectMode>()->OnDragObjectFromPanel(*this);
}

void TrackObjectButton::OnPointerClick(const PointerEvent&) {
    // A tap places nothing. The button hops up: that is where its thing is dragged out.
    SoundManager::PlayUISound("UI_main_btn_press_01");
    PunchPosition(Owner(), {0, 26, 0}, /*seconds=*/0.5f, /*vibrato=*/4, /*elasticity=*/0.2f);
}

}  // namespace vexa
