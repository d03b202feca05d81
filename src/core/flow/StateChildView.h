#pragma once

#include "core/flow/UIStateBase.h"

namespace vexa {

// A view inside a page of the main menu; its object is active exactly while the state is.
class StateChildView : public UIStateBase {
public:
    Ref<Object> inspLoadingMask;  // not used yet

    virtual void InitializeState(StateBase& mainView);
    bool IsInitialized() const { return _isInitialized; }

    void OnStateActivated() override;
    void EndState() override;
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        UIStateBase::Describe(type);
        type.Field("inspLoadingMask", &StateChildView::inspLoadingMask);
    }

protected:
    Ref<StateBase> _mainState;  // the page that this view is in
    bool _isInitialized = false;
};

}  // namespace vexa
