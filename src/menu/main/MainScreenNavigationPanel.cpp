/*
 * Marks the open page in the navigation bar by its button's sprite and width and its icon's place.
 * InitNavBarPageSelection has to come first, because it collects the images and the plain button
 * size that MarkButton works from. After that, SetPageSelection unmarks the old button and marks
 * the new one; it does nothing if the setup returned false.
 */
#include "menu/main/MainScreenNavigationPanel.h"

#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static const RegisterComponent<MainScreenNavigationPanel> registered("MainScreenNavigationPanel");

bool MainScreenNavigationPanel::InitNavBarPageSelection(int pageCount, int startingPage) {
    _showPageSelection = !inspUnselectedPage.empty() && !inspSelectedPage.empty();
    if (static_cast<int>(Owner().Children().size()) != pageCount) {
        LogWarning("Different count of pages and selection icons - will not show page selection");
        _showPageSelection = false;
        return false;
    }
    _pageSelectionButtonImages.clear();
    for (Object* child : Owner().Children()) {
        // A missing image is kept as null, so that positions in this list still equal page
        // indexes. MarkButton skips it.
        _pageSelectionButtonImages.push_back(child->Get<Image>());
        if (!_pageSelectionButtonImages.back())
            LogWarning("Page selection icon at position " + std::to_string(child->SiblingIndex()) +
                       " is missing Image component");
    }
    // Has to be read before MarkButton below, which may widen this very button.
    _buttonSize = Owner().Children().front()->Get<Rect>()->Size;
    _shownPage = -1;
    if (_showPageSelection) {
        constexpr bool selected = true;
        constexpr float atOnce = 0;
        MarkButton(startingPage, selected, atOnce);
        _shownPage = startingPage;
    }
    return _showPageSelection;
}

void MainScreenNavigationPanel::SetPageSelection(int pageIndex) {
    if (!_showPageSelection || pageIndex == _shownPage) return;
    constexpr bool selected = true;
    constexpr float seconds = 0.2f;
    MarkButton(_shownPage, !selected, seconds);
    MarkButton(pageIndex, selected, seconds);
    _shownPage = pageIndex;
}

// Where a page's icon stands on its button.
static constexpr Vector2 IconUnselected{0, -20};
static constexpr Vector2 IconSelected{24, -20};
// The open page's button is so much wider that its icon still stands in the middle.
static constexpr float ExtraWidth = 2 * (IconSelected.X - IconUnselected.X);

void MainScreenNavigationPanel::MarkButton(int pageIndex, bool selected, float seconds) {
    // The cast turns -1 into a huge number, so the one check below refuses negative pages as well
    // as those past the end.
    const auto index = static_cast<std::size_t>(pageIndex);
    if (index >= _pageSelectionButtonImages.size()) return;
    if (Image* image = _pageSelectionButtonImages[index]) {
        image->Sprite = selected ? inspSelectedPage : inspUnselectedPage;
        // Starts from the plain size, not the present one, so an unfinished resize can't add up.
        // The open page's button gets 2 * (24 - 0) = 48 units more.
        Resize(*image->Owner().Get<Rect>(), _buttonSize + Vector2{selected ? ExtraWidth : 0, 0}, seconds);
    }
    if (index < inspSelectionIconContainers.size())
        Move(*inspSelectionIconContainers[index].Get(), selected ? IconSelected : IconUnselected, seconds);
}

}  // namespace vexa
