#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Rect;
}  // namespace engine

namespace vexa {

// Shows by the buttons of the navigation bar which page is open. Its children are the buttons, in the order of
// the pages.
class MainScreenNavigationPanel : public Component {
public:
    std::string inspUnselectedPage;  // sprites of a button
    std::string inspSelectedPage;
    std::vector<Ref<Rect>> inspSelectionIconContainers;  // each page's icon, which grows on the chosen button

    // Marks the starting page's button. False when no page can be marked: the sprites aren't set, or, with a warning,
    // there aren't as many buttons as pages.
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
    int _shownPage = -1;  // -1 before the first
};

}  // namespace vexa
