#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/PopupBase.h"

namespace engine {
class Camera;
}

namespace vexa {

enum class PopupPriority {
    Default = 0,  // at once, or after all that wait
    Top = 1,      // over the open popup
    Queue = 2,    // when some later popup closes
    Next = 3,     // at once, or before all that wait
    Error = 4,    // over the open popup and over everything else on the screen
};

// One request to show a popup; a displaced one opens again with the same record.
struct PopupQueueObject {
    Ref<PopupBase> Popup;
    std::shared_ptr<PopupBaseContent> DataContent;
};

// Shows the popups of the loaded user interface one at a time. The function that shows a certain popup
// stands beside that popup, as in `ShowPopupNotification`.
class PopUpManager : public Component {
public:
    std::vector<Ref<PopupBase>> PopupBases;
    Ref<Camera> PopupCamera;
    bool PopupsActive = false;  // screens leave the back key alone meanwhile

    // Null when no loaded scene has one.
    static PopUpManager* Instance();

    template <class T>
    T* GetPopup() const {
        for (const Ref<PopupBase>& popup : PopupBases)
            if (T* found = dynamic_cast<T*>(popup.Get())) return found;
        return nullptr;
    }

    // Takes the popup of type T; false, with an error line, when this interface has none.
    template <class T>
    bool Show(std::shared_ptr<PopupBaseContent> content, PopupPriority priority = PopupPriority::Default) {
        return ProcessPopup({GetPopup<T>(), std::move(content)}, priority);
    }
    bool ProcessPopup(PopupQueueObject popupObj, PopupPriority priority = PopupPriority::Default);
    void OpenPopup(PopupQueueObject popupObj);
    void DeactivatePopup(PopupBase& popup);
    // Opens the next request unless a popup is open.
    void CheckQueue();
    void ForceCloseAll();
    // Closes the popup only when it is the open one and nothing waits.
    template <class T>
    void TryClosePopup() {
        PopupBase* popup = GetPopup<T>();
        if (popup && PopupsActive && popup->Owner().IsActive() && _popupQueue.empty()) popup->Deactivate();
    }

    // The open one; null when none is.
    PopupBase* ActivePopup() const { return _currentActivePopup.Popup; }
    const std::deque<PopupQueueObject>& Waiting() const { return _popupQueue; }

    void OnStart() override;

    static void Describe(auto& type) {
        type.Field("PopupBases", &PopUpManager::PopupBases);
        type.Field("PopupCamera", &PopUpManager::PopupCamera);
    }

private:
    void LayOver(PopupBase& popup);
    void SetDepth(float depth);

    static inline Ref<PopUpManager> _instance;
    std::deque<PopupQueueObject> _popupQueue;
    PopupQueueObject _currentActivePopup;
    float _defaultCameraDepth = 0;
};

}  // namespace vexa
