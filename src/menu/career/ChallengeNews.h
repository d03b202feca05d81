#pragma once

#include <set>

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// A part of the race page. It opens the news of the featured car's challenge by itself, one thing at a time, while
// nothing else is open. It also shows the button with the offer for that car.
class ChallengeNews : public Component {
public:
    // Which news may open now. WelcomeToMenu allows some when it has welcomed a player who is no beginner.
    enum class News { None, OnlyEnd, All };
    static inline News Allowed = News::None;
    // True when nothing else was presented or offered unasked since the player came to the menu.
    static inline bool MayOffer = true;
    // True when an offer has opened unasked today, here or elsewhere: one a day is enough.
    static bool WasOfferedToday();
    static void NoteOffer();

    Ref<Object> Offer;
    Ref<Image> OfferPicture;
    Ref<Text> OfferName;

    void OnCreated() override { Allowed = News::None; }
    void OnFrame() override;
    void OpenOffer();

    static void Describe(auto& type) {
        type.Field("Offer", &ChallengeNews::Offer);
        type.Field("OfferPicture", &ChallengeNews::OfferPicture);
        type.Field("OfferName", &ChallengeNews::OfferName);
    }

private:
    void ShowOfferButton();
    void Present();

    bool IsPageFree() const;

    // Ids of challenges. They are forgotten when the game closes.
    static inline std::string _endShown;                     // the one whose end the player has seen
    static inline std::set<std::string> _offeredSinceStart;  // those whose offers have opened by themselves
};

}  // namespace vexa
