#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Rect;
}  // namespace engine

namespace vexa {

// Marks the button of the open page in the navigation bar, and makes it wider than the others. The children of this
// object are the buttons, in the order of the pages.
class MainScreenNavigationPanel : public Component {
public:
    std::string inspUnselectedPage;                      // the sprite of a button whose page isn't open
    std::string inspSelectedPage;                        // the sprite of the open page's button
    std::vector<Ref<Rect>> inspSelectionIconContainers;  // each page's icon

    // Marks the starting page's button. Returns false when no page can be marked, because the sprites aren't set or the
    // numbers of buttons and pages differ.
    bool InitNavBarPageSelection(int pageCount, int startingPage);
    void SetPageSelection(int pageIndex);

    static void Describe(auto& type) {
        type.Field("inspUnselectedPage", &MainScreenNavigationPanel::inspUnselectedPage);
        type.Field("inspSelectedPage", &MainScreenNavigationPanel::inspSelectedPage);
        type.Field("inspSelectionIconContainers", &MainScreenNavigationPanel::inspSelectionIconContainers);
    }

private:
    void MarkButton(int pageIndex, bool selected, float seconds);

    bool _showPageSelection = false;  // what InitNavBarPageSelection has answered
    std::vector<Ref<Image>> _pageSelectionButtonImages;
    Vector2 _buttonSize;  // of a button whose page isn't open
    int _shownPage = -1;  // the page whose button is marked; -1 while none is
};

}  // namespace vexa
