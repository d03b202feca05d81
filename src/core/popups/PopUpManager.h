#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "core/popups/PopupBase.h"

namespace vexa {

// Says when a popup opens. While one popup is open, others can wait in a queue. When the open popup closes, the first
// one of the queue opens.
enum class PopupPriority {
    Default = 0,  // opens at once if no popup is open; otherwise waits at the end of the queue
    Top = 1,      // opens at once, over the open popup
    Queue = 2,    // never opens at once: waits at the end of the queue until another popup closes
    Next = 3,     // opens at once if no popup is open; otherwise waits at the head of the queue
    Error = 4,    // opens at once, over the open popup and everything else on the screen
};

// A request to show a popup with this content. When another popup covers it, the request is kept, and opens the popup
// again later.
struct PopupQueueObject {
    Ref<PopupBase> Popup;
    std::shared_ptr<PopupBaseContent> DataContent;
    // The SortingOrder of the popup's canvas when another request covered this one; 0 when none did. The canvas gets it
    // back when this request comes to the front again.
    int CoveredOrder = 0;
};

// Shows the popups of the loaded user interface, one after the other or one over another. The function that shows a
// certain popup stands beside that popup, as in `ShowPopupNotification`.
class PopUpManager : public Component {
public:
    std::vector<Ref<PopupBase>> PopupBases;  // the popups that were made so far, open or not
    bool PopupsActive = false;               // while a popup is open: screens then leave the back key alone

    // Null when no loaded scene has a PopUpManager.
    static PopUpManager* Instance();

    // The popup of type T. It is made from its template when it is asked for the first time. Null when T has no
    // template.
    template <class T>
    T* GetPopup() {
        if (T* known = FindPopup<T>()) return known;
        return dynamic_cast<T*>(Make(typeid(T)));
    }

    // Shows the popup of type T; false, with an error line, when this interface has none.
    template <class T>
    bool Show(std::shared_ptr<PopupBaseContent> content, PopupPriority priority = PopupPriority::Default) {
        return ProcessPopup({GetPopup<T>(), std::move(content)}, priority);
    }
    // Shows a popup that needs no content. A tap beside it closes it.
    template <class T>
    static void ShowPage(PopupPriority priority = PopupPriority::Default) {
        auto content = std::make_shared<PopupBaseContent>();
        content->MaskClosesPopup = true;
        if (PopUpManager* manager = Instance()) manager->Show<T>(std::move(content), priority);
    }
    // Opens the popup or lets it wait, as the priority says. False, with an error line, when the request lacks a popup
    // or its content.
    bool ProcessPopup(PopupQueueObject popupObj, PopupPriority priority = PopupPriority::Default);
    // Opens the popup at once, even if another one is open. Other classes call ProcessPopup.
    void OpenPopup(PopupQueueObject popupObj);
    // Only for PopupBase::Deactivate, which closes a popup.
    void DeactivatePopup(PopupBase& popup);
    // Opens the next request unless a popup is open.
    void CheckQueue();
    void ForceCloseAll();  // closes the open popup, and drops those that wait
    // Closes the popup of type T if it is open. It stays while another one waits in the queue: closing it would only
    // open that one.
    template <class T>
    void TryClosePopup() {
        PopupBase* popup = FindPopup<T>();
        if (popup && PopupsActive && popup->Owner().IsActive() && _popupQueue.empty()) popup->Deactivate();
    }

    // The open popup; null when none is.
    PopupBase* ActivePopup() const { return _currentActivePopup.Popup; }
    const std::deque<PopupQueueObject>& Waiting() const { return _popupQueue; }

    // Called by RegisterPopup.
    static void AddTemplate(std::type_index type, std::string templateName);

    static void Describe(auto& type) { type.Field("PopupBases", &PopUpManager::PopupBases); }

private:
    template <class T>
    T* FindPopup() const {
        for (const Ref<PopupBase>& popup : PopupBases)
            if (T* found = dynamic_cast<T*>(popup.Get())) return found;
        return nullptr;
    }
    PopupBase* Make(std::type_index type);
    // Puts `popup` above the popup that is open now. The lower one waits in the queue until `popup` closes.
    void LayOver(PopupBase& popup);

    std::deque<PopupQueueObject> _popupQueue;
    PopupQueueObject _currentActivePopup;
};

// Registers a popup's component and the template in content/ that shows it:
// `static RegisterPopup<PopupRewards> registered("PopupRewards", "popups/rewards");`
template <class T>
struct RegisterPopup {
    RegisterPopup(const char* name, std::string templateName) : _component(name) {
        PopUpManager::AddTemplate(typeid(T), std::move(templateName));
    }

private:
    RegisterComponent<T> _component;
};

}  // namespace vexa
