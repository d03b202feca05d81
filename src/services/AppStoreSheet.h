#pragma once

#include "services/AppStore.h"

namespace engine {
class Image;
class Text;
class ToggleGroup;
class Toggle;
}  // namespace engine

namespace vexa {

// The store's own page, over everything that the game shows: the goods, their price and how to pay.
class AppStoreSheet : public Component {
public:
    enum class Answer { Paid, PaidLater, Declined, Cancelled };
    static constexpr int SlowPayment = 15;  // seconds from the answer PaidLater until the payment goes through

    Ref<Text> Product;
    Ref<Text> Price;
    Ref<Image> Picture;
    Ref<Object> Waiting;  // shown while the bank is asked
    // The player chooses how the payment ends. With `Slow` it goes through later, and with `Refused` it is turned down.
    // With neither of them it goes through at once.
    Ref<Toggle> Slow, Refused;

    void Ask(const AppStoreProduct& product, const std::string& picture, std::function<void(Answer)> onAnswer);
    void Pay();
    void Cancel() { Finish(Answer::Cancelled); }
    // The back key cancels, until the bank is asked.
    void OnFrame() override;
    // When a new scene destroys the sheet before there is an answer, the purchase counts as cancelled.
    void OnDestroyed() override { Finish(Answer::Cancelled); }

    static void Describe(auto& type) {
        type.Field("Product", &AppStoreSheet::Product);
        type.Field("Price", &AppStoreSheet::Price);
        type.Field("Picture", &AppStoreSheet::Picture);
        type.Field("Waiting", &AppStoreSheet::Waiting);
        type.Field("Slow", &AppStoreSheet::Slow);
        type.Field("Refused", &AppStoreSheet::Refused);
    }

private:
    Routine AskTheBank();
    void Finish(Answer answer);

    std::function<void(Answer)> _onAnswer;
};

}  // namespace vexa
