#pragma once

#include <set>

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// On the race page: shows by itself what the featured car's challenge has to tell, one thing at a time while nothing
// else is open, and keeps the button with the offer for its car.
class ChallengeNews : public Component {
public:
    // True when the player knows the game, has taken what the day brings, and is in the menu.
    static inline bool IsDue = false;
    // True when nothing else was presented or offered unasked since the player came to the menu.
    static inline bool MayOffer = true;
    // Only one offer a day opens unasked, this one or another.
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
    void ShowOffer();
    void Present();

    bool IsPageFree() const;

    // Challenges whose end and whose offer were shown in this run.
    static inline std::string _ended;
    static inline std::set<std::string> _offered;
};

}  // namespace vexa
