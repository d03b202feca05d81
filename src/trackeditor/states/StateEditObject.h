#pragma once

#include "core/flow/StateWithView.h"
#include "engine/ui/Pointer.h"
#include "track/build/ObjectOnTrack.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// One thing is chosen: buttons beside it move or delete it.
class StateEditObject : public StateWithView {
public:
    Ref<Object> MoveButton, DeleteButton;

    void Initialize(StateEditTrack& stateEditTrack, ObjectOnTrack& selectedObject);
    // True for all but the start line, which stays where the road begins.
    static bool IsMoveAllowed(const ObjectOnTrack& object);
    static bool IsDeleteAllowed(const ObjectOnTrack& object) { return IsMoveAllowed(object); }
    void OnDragObject();
    void OnDeleteObjectButtonClicked();

    void OnStateActivated() override;
    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("MoveButton", &StateEditObject::MoveButton);
        type.Field("DeleteButton", &StateEditObject::DeleteButton);
    }

private:
    Ref<StateEditTrack> _stateEditTrack;
    Ref<ObjectOnTrack> _selectedObject;
    Ref<Object> _selectionIndicator;
};

// Begins the move of the chosen thing as soon as the finger drags this button.
class MoveObjectHandle : public Component, public PointerTarget {
public:
    bool WantsDrag(Vector2) const override { return true; }
    void OnDragBegin(const PointerEvent&) override { Owner().GetInParents<StateEditObject>()->OnDragObject(); }
};

}  // namespace vexa
