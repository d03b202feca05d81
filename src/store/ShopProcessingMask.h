#pragma once

#include "services/AppStore.h"

namespace engine {
class Text;
}

namespace vexa {

// Covers the game while a payment is under way, and tells the player when it has failed.
class ShopProcessingMask : public Component {
public:
    Ref<Text> Info;
    Ref<Object> ContinueButton;
    Ref<Object> Wheel;

    static void StartProcessing();
    static void ShowFailure(PurchaseFailureReason reason);
    static void Hide();
    static bool IsShown() { return _shownMask != nullptr; }
    void Continue() { Hide(); }
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("Info", &ShopProcessingMask::Info);
        type.Field("ContinueButton", &ShopProcessingMask::ContinueButton);
        type.Field("Wheel", &ShopProcessingMask::Wheel);
    }

private:
    static void Show(std::string_view term, bool canContinue);

    static inline Ref<ShopProcessingMask> _shownMask;  // there is one at most; null while the game isn't covered
};

}  // namespace vexa
