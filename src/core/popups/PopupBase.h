#pragma once

#include <functional>
#include <stdexcept>
#include <string>

#include "core/UseEngine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/text/Text.h"

namespace vexa {

class PopUpManager;

// What a popup is to show: every popup type derives its own record.
struct PopupBaseContent {
    bool MaskClosesPopup = false;  // a tap beside the dialog closes it as its dismiss button does

    virtual ~PopupBaseContent() = default;
};

// A dialog. It stays inactive until its manager opens it with a content record.
class PopupBase : public Component {
public:
    Ref<PopUpManager> PopupManager;  // the manager that opened the popup
    int DefaultOrderInLayer = 0;     // the canvas's SortingOrder, except while the popup is lifted over others
    Ref<Text> inspPopUpTitle;
    Ref<Object> inspButtonsContainer;
    Ref<engine::Canvas> Canvas;
    Ref<Button> MaskButton;  // the full-screen area behind the dialog

    // Called when the popup opens, in this order, and again each time that its request comes back to the front.
    virtual void Initialize(PopupBaseContent& content);
    virtual void RefreshContentDisplay() {}
    virtual void OnOpenPopup(PopUpManager& manager);

    // Empties the texts of the last request. Popups with such texts call it in Initialize.
    virtual void ClearUI() {}
    // Called when the popup has closed.
    virtual void OnClosePopup();
    // Closes the popup. Overrides forget their content and actions first.
    virtual void Deactivate();
    // Dismisses the popup. Where the back key must not do that, the override is empty.
    virtual void OnBackPressed();

    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("DefaultOrderInLayer", &PopupBase::DefaultOrderInLayer);
        type.Field("inspPopUpTitle", &PopupBase::inspPopUpTitle);
        type.Field("inspButtonsContainer", &PopupBase::inspButtonsContainer);
        type.Field("Canvas", &PopupBase::Canvas);
        type.Field("MaskButton", &PopupBase::MaskButton);
    }

protected:
    // The record as the popup's own type; a record of another type is a fault of the caller and throws.
    template <class Content>
    Content& ContentAs(PopupBaseContent& content) const {
        if (auto* own = dynamic_cast<Content*>(&content)) return *own;
        throw std::invalid_argument(Name() + ": opened with the content record of another popup");
    }
    // Sets what a tap beside the dialog does, until the popup closes.
    void WireMask(std::function<void()> close);
};

}  // namespace vexa
