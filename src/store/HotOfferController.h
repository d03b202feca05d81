#pragma once

#include <string>

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

enum class HotOfferType { None, Starter, League, Seasonal };

// The button on the race page behind which a bundle is on offer for two hours. Each player is offered each bundle once:
// one at a time, and the next one on another day at the earliest.
class HotOfferController : public Component {
public:
    static constexpr int OfferLasts = 7200;  // seconds

    Ref<Object> OfferButton;
    Ref<Text> OfferText;
    Ref<Text> TimeLeft;
    Ref<Image> Picture;

    static HotOfferController* Instance();

    // Called when the race page opens. Shows the offer that still runs. If there is none, starts one that is due.
    void Initialize();
    // Called when the menu first opens after the game's start. Shows an offer that the player hasn't seen yet; true
    // when there is one.
    bool CheckForQueuedOffer();
    void OnOfferButtonClick();
    void ExpireActiveOffer();  // for when the player has bought the offer's bundle

    HotOfferType ActiveType() const { return _type; }

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("OfferButton", &HotOfferController::OfferButton);
        type.Field("OfferText", &HotOfferController::OfferText);
        type.Field("TimeLeft", &HotOfferController::TimeLeft);
        type.Field("Picture", &HotOfferController::Picture);
    }

private:
    // The offer that was started and still runs. One whose time is up is ended here.
    HotOfferType RunningOffer();
    // The offer that could start now.
    static HotOfferType DueOffer();
    void StartOffer(HotOfferType type);
    void EndOffer(HotOfferType type);
    void SetUI();
    Routine CountDown();

    HotOfferType _type = HotOfferType::None;
    std::int64_t _expiration = 0;  // unix seconds, by the server's clock
};

}  // namespace vexa
