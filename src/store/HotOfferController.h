#pragma once

#include <string>

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

enum class HotOfferType { None, Starter, League, Seasonal };

// The button on the race page behind which a bundle is on offer for two hours. Only one bundle is on offer at a time,
// and a player is offered each bundle only once. After an offer, the next one starts on another day at the earliest.
class HotOfferController : public Component {
public:
    static constexpr int OfferLasts = 7200;  // seconds

    Ref<Object> OfferButton;
    Ref<Text> OfferText;
    Ref<Text> TimeLeft;
    Ref<Image> LeftIcon, RightIcon;

    static HotOfferController* Instance();

    // Called when the race page opens. Shows the button while an offer runs. If none runs, starts the one that is due.
    void Initialize();
    // Called when the menu first opens after the game's start. If an offer runs that the player hasn't looked at yet,
    // opens its popup and returns true.
    bool CheckForQueuedOffer();
    void OnOfferButtonClick();
    // Ends the offer early, because the player has bought its bundle.
    void ExpireActiveOffer();

    HotOfferType ActiveType() const { return _type; }

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("OfferButton", &HotOfferController::OfferButton);
        type.Field("OfferText", &HotOfferController::OfferText);
        type.Field("TimeLeft", &HotOfferController::TimeLeft);
        type.Field("LeftIcon", &HotOfferController::LeftIcon);
        type.Field("RightIcon", &HotOfferController::RightIcon);
    }

private:
    // The offer that was started and still runs; None when there is none. Ends an offer whose time is up.
    HotOfferType RunningOffer();
    // The offer that could start now; None when there is none.
    static HotOfferType DueOffer();
    void StartOffer(HotOfferType type);
    void EndOffer(HotOfferType type);
    void SetUI();
    Routine CountDown();

    HotOfferType _type = HotOfferType::None;
    std::int64_t _expiration = 0;  // unix seconds, by the server's clock
};

}  // namespace vexa
