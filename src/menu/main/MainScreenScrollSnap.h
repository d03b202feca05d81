#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Pointer.h"

namespace vexa {

class StateMainScreen;
class StateMainScreenViewBase;

// Lets a finger drag the pages of the main menu sideways, and glides to the chosen page.
class MainScreenScrollSnap : public Component, public PointerTarget {
public:
    float fastSwipeThresholdTime = 0.3f;     // seconds; a shorter drag turns one page
    float fastSwipeThresholdDistance = 100;  // units that such a drag must cover
    float decelerationRate = 10;             // a glide's speed is this times the distance still to go

    // The pages stand side by side in this order.
    void Initialize(StateMainScreen& stateMainScreen, std::vector<Ref<StateMainScreenViewBase>> pages);
    // While locked, the pages don't follow a finger.
    void Lock(bool val) { _locked = val; }
    // These only bring an open page into sight, at once or gliding. The main screen calls them when it opens a page.
    void SetPage(const StateMainScreenViewBase& page);
    void LerpToPage(const StateMainScreenViewBase& page);
    // These ask the main screen to open a page.
    void NextScreen() { GoToScreen(_currentPage + 1); }
    void PreviousScreen() { GoToScreen(_currentPage - 1); }
    void GoToScreen(int position);

    bool WantsDrag(Vector2 direction) const override;
    void OnDragBegin(const PointerEvent& eventData) override;
    void OnDrag(const PointerEvent& eventData) override;
    void OnDragEnd(const PointerEvent& eventData) override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("fastSwipeThresholdTime", &MainScreenScrollSnap::fastSwipeThresholdTime);
        type.Field("fastSwipeThresholdDistance", &MainScreenScrollSnap::fastSwipeThresholdDistance);
        type.Field("decelerationRate", &MainScreenScrollSnap::decelerationRate);
    }

private:
    int PositionOf(const StateMainScreenViewBase& page) const;
    float PageWidth() const;
    int GetNearestPage() const;
    void Place(float offset);

    Ref<StateMainScreen> _stateMainScreen;
    std::vector<Ref<StateMainScreenViewBase>> _pages;
    int _currentPage = 0;
    float _offset = 0;  // the page in sight; 1.5 while half of page 1 and half of page 2 are seen
    bool _isGliding = false, _locked = false;
    double _dragBegan = 0;
    float _offsetBeforeDrag = 0;
};

}  // namespace vexa
