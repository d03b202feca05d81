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
    // True when the player is in the menu and is no beginner. Set by WelcomeToMenu.
    static inline bool IsDue = false;
    // True when only the end of a challenge may open, and all other news wait. Set by WelcomeToMenu.
    static inline bool OnlyEnd = false;
    // True when nothing else was presented or offered unasked since the player came to the menu.
    static inline bool MayOffer = true;
    // True when an offer has opened unasked today, here or elsewhere: one a day is enough.
    static bool WasOfferedToday();
    static void NoteOffer();

    Ref<Object> Offer;
    Ref<Image> OfferPicture;
    Ref<Text> OfferName;

    void OnCreated() override { IsDue = false; }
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
