/*
 * Keeps the pages in a row whose place follows from one number, _offset, and turns drags into page
 * changes. A drag shifts _offset through Place. When it ends, GoToScreen glides back to the
 * current page or asks the main screen for another one; OnFrame then moves the row until SetPage
 * ends the glide. Initialize has to come first.
 */
#include "menu/main/MainScreenScrollSnap.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"

namespace vexa {

static const RegisterComponent<MainScreenScrollSnap> registered("MainScreenScrollSnap");

void MainScreenScrollSnap::Initialize(StateMainScreen& stateMainScreen,
                                      std::vector<Ref<StateMainScreenViewBase>> pages) {
    _stateMainScreen = &stateMainScreen;
    _pages = std::move(pages);
}

float MainScreenScrollSnap::PageWidth() const { return Owner().Get<Canvas>()->UnitSize().X; }

// With pages 1000 units wide, an offset of 1.5 puts page 1 at -500 and page 2 at 500.
void MainScreenScrollSnap::Place(float offset) {
    _offset = offset;
    for (std::size_t i = 0; i < _pages.size(); ++i) {
        const float x = (static_cast<float>(i) - offset) * PageWidth();
        _pages[i]->Owner().Get<Rect>()->Position.X = x;
        CanvasGroup* topRow = _pages[i]->TopRow;
        if (!topRow) continue;
        constexpr float gone = 300;  // units from its place at which a page has lost its top row
        // Undoes the page's own shift, so that the top row stays in place and only fades: at 150
        // units its alpha is 0.5.
        topRow->Owner().Get<Rect>()->Position.X = -x;
        topRow->Alpha = 1 - Clamp01(std::abs(x) / gone);
    }
}

// For a page that wasn't given to Initialize, this is the number of pages, which is no valid
// position.
int MainScreenScrollSnap::PositionOf(const StateMainScreenViewBase& page) const {
    const auto found = std::ranges::find(_pages, &page, [](const auto& each) { return each.Get(); });
    return static_cast<int>(found - _pages.begin());
}

void MainScreenScrollSnap::SetPage(const StateMainScreenViewBase& page) {
    _currentPage = PositionOf(page);
    _isGliding = false;
    Place(static_cast<float>(_currentPage));
    _stateMainScreen->OnPageChangeCompleted(page.PageIndex);
}

void MainScreenScrollSnap::LerpToPage(const StateMainScreenViewBase& page) {
    _currentPage = PositionOf(page);
    _isGliding = true;
}

void MainScreenScrollSnap::GoToScreen(int position) {
    // A swipe past either end becomes the end page itself. There must be at least one page.
    const int target = std::clamp(position, 0, static_cast<int>(_pages.size()) - 1);
    StateMainScreenViewBase& page = *_pages[static_cast<std::size_t>(target)];
    if (target == _currentPage) return LerpToPage(page);  // it is open already, and only glides back
    SoundManager::PlayUISound("UI_main_swp_screenswipe");
    _stateMainScreen->OnPageChanged(page.PageIndex);  // has the page glide into sight by LerpToPage
}

void MainScreenScrollSnap::OnFrame() {
    if (!_isGliding) return;
    const auto target = static_cast<float>(_currentPage);
    // The limit of 1 keeps a long frame from carrying the row past its target.
    const float share = std::min(decelerationRate * Time::UnscaledDelta(), 1.0f);
    Place(_offset + (target - _offset) * share);
    // Each step covers only a share of the way left, so the last half unit is jumped.
    if (std::abs(target - _offset) * PageWidth() < 0.5f) SetPage(*_pages[static_cast<std::size_t>(_currentPage)]);
}

bool MainScreenScrollSnap::WantsDrag(Vector2 direction) const {
    return !_locked && std::abs(direction.X) > std::abs(direction.Y) && _stateMainScreen &&
           _stateMainScreen->IsPageOpen();
}

void MainScreenScrollSnap::OnDragBegin(const PointerEvent&) {
    // Otherwise OnFrame would pull the row against the finger.
    _isGliding = false;
    _dragBegan = Time::UnscaledNow();
    _offsetBeforeDrag = _offset;
    _stateMainScreen->OnMainScreenMovementStart();  // shows the other pages, too
}

void MainScreenScrollSnap::OnDrag(const PointerEvent& eventData) {
    const auto last = static_cast<float>(_pages.size() - 1);
    // Beyond the first and the last page, the pages follow the finger only a little.
    const float followed = _offset < 0 || _offset > last ? 0.35f : 1.0f;
    const float way = eventData.Delta.X / Owner().Get<Canvas>()->PixelScale();  // units
    // A finger moving right lowers the offset, which brings the earlier page into sight.
    Place(_offset - way * followed / PageWidth());
}

void MainScreenScrollSnap::OnDragEnd(const PointerEvent&) {
    const float moved = (_offset - _offsetBeforeDrag) * PageWidth();  // units
    const bool isFast = Time::UnscaledNow() - _dragBegan < fastSwipeThresholdTime &&
                        std::abs(moved) > fastSwipeThresholdDistance && std::abs(moved) < PageWidth();
    // With pages 1000 units wide, a quick drag from 1 to 1.15 opens page 2, though page 1 is
    // nearest.
    GoToScreen(isFast ? _currentPage + (moved > 0 ? 1 : -1) : GetNearestPage());
}

// May lie outside the row, such as -1 for an offset of -0.6; GoToScreen clamps it.
int MainScreenScrollSnap::GetNearestPage() const { return static_cast<int>(std::lround(_offset)); }

}  // namespace vexa
