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
    bool MaskClosesPopup = false;  // a tap beside the dialog closes the popup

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

    // These three are called in this order when the popup opens. When another popup has covered this one and closes,
    // they are called again with the same content.
    virtual void Initialize(PopupBaseContent& content);
    virtual void RefreshContentDisplay() {}
    virtual void OnOpenPopup(PopUpManager& manager);

    // Empties the texts that the popup's last content has left. Popups with such texts call it in Initialize.
    virtual void ClearUI() {}
    // Called when the popup has closed.
    virtual void OnClosePopup();
    // Closes the popup. An override first forgets the content that the popup has shown, and what its buttons do.
    virtual void Deactivate();
    // Called when the back key is pressed while this popup is on top. Closes the popup, unless the tutorial forbids
    // it. A popup that the back key must never close has an empty override.
    virtual void OnBackPressed();

    // Passes the back key on to OnBackPressed. An override must call PopupBase::OnFrame.
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("DefaultOrderInLayer", &PopupBase::DefaultOrderInLayer);
        type.Field("inspPopUpTitle", &PopupBase::inspPopUpTitle);
        type.Field("inspButtonsContainer", &PopupBase::inspButtonsContainer);
        type.Field("Canvas", &PopupBase::Canvas);
        type.Field("MaskButton", &PopupBase::MaskButton);
    }

protected:
    // Returns `content` as the type of record that this popup shows. A record of another type is a fault of the caller,
    // and throws.
    template <class Content>
    Content& ContentAs(PopupBaseContent& content) const {
        if (auto* own = dynamic_cast<Content*>(&content)) return *own;
        throw std::invalid_argument(Name() + ": opened with the content record of another popup");
    }
    // Sets what a tap beside the dialog does, until the popup closes.
    void WireMask(std::function<void()> close);
};

}  // namespace vexa
