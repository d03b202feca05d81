#include "core/popups/PopUpManager.h"

#include <algorithm>
#include <map>

#include "core/popups/InGameNotificationPanel.h"
#include "core/sound/SoundManager.h"
#include "core/values/TheOne.h"
#include "engine/ui/Canvas.h"

namespace vexa {

static RegisterComponent<PopUpManager> registered("PopUpManager");

// Lifts error popups over the curtain that covers the screen while a scene loads, and over its touch mask.
static constexpr int ErrorLift = 1000;

static std::map<std::type_index, std::string>& Templates() {
    static std::map<std::type_index, std::string> templates;
    return templates;
}

void PopUpManager::AddTemplate(std::type_index type, std::string templateName) {
    Templates()[type] = std::move(templateName);
}

PopUpManager* PopUpManager::Instance() { return FindTheOne<PopUpManager>(); }

// The templates of all popups include the same frame, which has a title, buttons and a mask. When a template doesn't
// set the popup's field for one of these parts, the field is set here.
static void TakeFrameParts(PopupBase& popup) {
    const auto take = [&](auto& part, const char* path) {
        const Object* at = popup.Owner().Find(path);
        if (!part && at) part = at->Get<std::remove_pointer_t<decltype(part.Get())>>();
    };
    take(popup.inspPopUpTitle, "Frame/Header/Title");
    take(popup.MaskButton, "Mask");
    if (!popup.inspButtonsContainer) popup.inspButtonsContainer = popup.Owner().Find("Frame/Buttons");
    if (!popup.Canvas) popup.Canvas = popup.Owner().Get<Canvas>();
    if (popup.Canvas && popup.DefaultOrderInLayer == 0) popup.DefaultOrderInLayer = popup.Canvas->SortingOrder;
}

PopupBase* PopUpManager::Make(std::type_index type) {
    const auto known = Templates().find(type);
    if (known == Templates().end()) return nullptr;
    Object* made = Instantiate(known->second, &Owner());
    if (!made) return nullptr;
    made->SetActive(false);
    auto* popup = made->Get<PopupBase>();
    if (!popup) return nullptr;
    TakeFrameParts(*popup);
    PopupBases.push_back(popup);
    return popup;
}

bool PopUpManager::ProcessPopup(PopupQueueObject popupObj, PopupPriority priority) {
    if (!popupObj.Popup || !popupObj.DataContent) {
        LogError(Name() + ": a popup was asked for that this interface doesn't have");
        return false;
    }
    switch (priority) {
        case PopupPriority::Queue:  // shown when another popup closes, never at once
            _popupQueue.push_back(std::move(popupObj));
            return true;
        case PopupPriority::Default:
            if (PopupsActive) {
                _popupQueue.push_back(std::move(popupObj));
                return true;
            }
            break;
        case PopupPriority::Next:
            if (PopupsActive) {
                _popupQueue.push_front(std::move(popupObj));
                return true;
            }
            break;
        case PopupPriority::Top:
        case PopupPriority::Error:
            if (PopupsActive) LayOver(*popupObj.Popup);
            if (priority == PopupPriority::Error && popupObj.Popup->Canvas)
                popupObj.Popup->Canvas->SortingOrder += ErrorLift;  // until OnClosePopup takes it back
            break;
    }
    OpenPopup(std::move(popupObj));
    return true;
}

// Prepares the opening of `popup` over the popup that is open now. The lower one stays visible, and its request waits
// at the head of the queue. So it comes back to the front when `popup` closes.
void PopUpManager::LayOver(PopupBase& popup) {
    const PopupBase* open = _currentActivePopup.Popup;
    if (open && open->Canvas) _currentActivePopup.CoveredOrder = open->Canvas->SortingOrder;
    const bool isAnother = open && open != &popup;  // an open popup can also be asked to show something else
    const engine::Canvas* below = isAnother ? open->Canvas.Get() : nullptr;
    if (below && popup.Canvas)
        popup.Canvas->SortingOrder = std::max(popup.Canvas->SortingOrder, below->SortingOrder + 1);
    _popupQueue.push_front(std::exchange(_currentActivePopup, {}));
}

void PopUpManager::OpenPopup(PopupQueueObject popupObj) {
    PopupsActive = true;
    _currentActivePopup = popupObj;
    // This request may have been covered by another one for the same popup. When that one closed, the popup's canvas
    // went back to its default order.
    if (popupObj.CoveredOrder != 0) popupObj.Popup->Canvas->SortingOrder = popupObj.CoveredOrder;
    const bool wasOpen = popupObj.Popup->Owner().ActiveSelf();  // a popup stays active while another one covers it
    if (!wasOpen) {
        // A notice that is still on the screen would lie over the new popup.
        if (auto* notices = InGameNotificationPanel::Instance()) notices->SlideOut(0.2f);
    }
    try {
        popupObj.Popup->Initialize(*popupObj.DataContent);
        popupObj.Popup->RefreshContentDisplay();
        popupObj.Popup->OnOpenPopup(*this);
        if (!wasOpen) SoundManager::PlayUISound("UI_main_popup_open");
    } catch (...) {
        // A popup that can't open must not keep the others waiting.
        _currentActivePopup = {};
        PopupsActive = false;
        CheckQueue();
        throw;
    }
}

void PopUpManager::DeactivatePopup(PopupBase& popup) {
    popup.Owner().SetActive(false);
    popup.OnClosePopup();
    const bool isAnotherOnTop = _currentActivePopup.Popup && _currentActivePopup.Popup != &popup;
    if (isAnotherOnTop) {
        // The closed popup was covered, and its request waits in the queue. Without the request, it won't come back.
        const auto waiting =
            std::ranges::find(_popupQueue, &popup, [](const auto& request) { return request.Popup.Get(); });
        if (waiting != _popupQueue.end()) _popupQueue.erase(waiting);
        return;
    }
    _currentActivePopup = {};
    if (std::exchange(PopupsActive, false)) SoundManager::PlayUISound("UI_main_popup_close");
    CheckQueue();
}

void PopUpManager::CheckQueue() {
    if (PopupsActive) return;
    while (!_popupQueue.empty()) {
        PopupQueueObject next = std::move(_popupQueue.front());
        _popupQueue.pop_front();
        if (!next.Popup) continue;
        OpenPopup(std::move(next));
        return;
    }
    _currentActivePopup = {};
}

void PopUpManager::ForceCloseAll() {
    for (const PopupQueueObject& request : _popupQueue) {
        if (!request.Popup) continue;
        request.Popup->Owner().SetActive(false);
        request.Popup->OnClosePopup();  // it may have been open, and covered by another one
    }
    _popupQueue.clear();
    if (PopupBase* open = _currentActivePopup.Popup) open->Deactivate();
    _currentActivePopup = {};
    PopupsActive = false;
}

}  // namespace vexa
