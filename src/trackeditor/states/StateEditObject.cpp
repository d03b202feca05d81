#include "trackeditor/states/StateEditObject.h"

#include "core/sound/SoundManager.h"
#include "engine/scene/Call.h"
#include "engine/ui/motion/Tween.h"
#include "trackeditor/show/EditorShapes.h"
#include "trackeditor/show/FollowWorldPosition.h"
#include "trackeditor/states/StateObjectMode.h"

namespace vexa {

static RegisterComponent<StateEditObject> registered("StateEditObject");
static RegisterComponent<MoveObjectHandle> registeredHandle("MoveObjectHandle");
static RegisterCall<&StateEditObject::OnDeleteObjectButtonClicked> deletes("StateEditObject.Delete");

void StateEditObject::Initialize(StateEditTrack& stateEditTrack, ObjectOnTrack& selectedObject) {
    _stateEditTrack = &stateEditTrack;
    _selectedObject = &selectedObject;
}

bool StateEditObject::IsMoveAllowed(const ObjectOnTrack& object) { return object.TypeId() != ObjectOnTrackData::Goal; }

void StateEditObject::OnStateActivated() {
    StateWithView::OnStateActivated();
    MoveButton->SetActive(IsMoveAllowed(*_selectedObject));
    DeleteButton->SetActive(IsDeleteAllowed(*_selectedObject));
    for (Object* button : {MoveButton.Get(), DeleteButton.Get()})
        button->Get<FollowWorldPosition>()->SetFollowTarget(&_selectedObject->Owner(), _stateEditTrack->Camera);
    const float ringRadius = std::max(_selectedObject->Size, 8.0f);  // metres
    _selectionIndicator = &EditorShapes::Show(EditorShapes::Ring(ringRadius), "Selected", Owner());
    _selectionIndicator->SetPosition(_selectedObject->Owner().Position() + Vector3::Up * 0.8f);
    Scale(*_selectionIndicator, 1, 0.25f).From(Vector3{0.6f, 1, 0.6f}).SetEase(Ease::OutBack);
    const float halfPictureHeight = std::max(45.0f, ringRadius * 3);  // metres
    _stateEditTrack->LookCloser(_selectedObject->Owner().Position(), halfPictureHeight);
    SoundManager::PlayUISound("UI_main_tab");
}

void StateEditObject::EndState() {
    if (_selectionIndicator) _selectionIndicator->Destroy();
    StateWithView::EndState();
}

// Touches do the same as when nothing is selected: a tap on another object selects that one.
void StateEditObject::UpdateState() { Owner().GetInParents<StateObjectMode>()->UpdateState(); }

void StateEditObject::OnDragObject() {
    if (State == StateActive && IsMoveAllowed(*_selectedObject))
        Owner().GetInParents<StateObjectMode>()->MoveObject(*_selectedObject, StateObjectMode::AlreadyOnTrack);
}

void StateEditObject::OnDeleteObjectButtonClicked() {
    if (State != StateActive || !IsDeleteAllowed(*_selectedObject)) return;
    const ObjectOnTrackData object = _selectedObject->Data();
    EndState();
    _stateEditTrack->CommandHistory->ExecuteAndStoreCommand(
        std::make_shared<CommandDeleteObject>(*_stateEditTrack->Track(), object));
    SoundManager::PlayUISound("UI_main_card_flip");
}

}  // namespace vexa
