#pragma once

#include "services/AdProvider.h"

namespace engine {
class Image;
class RawImage;
class Text;
}  // namespace engine

namespace vexa {

// An advertisement of the game's own: a car, a slogan and a few seconds. It covers everything else.
class AdScreen : public Component {
public:
    Ref<RawImage> Photograph;
    Ref<Image> Picture;  // the car alone, where there is no photograph of it
    Ref<Text> Headline;
    Ref<Text> Slogan;
    Ref<Text> Counter;
    Ref<Image> Progress;
    Ref<Object> Stage;  // what moves while the advertisement plays
    float Length = 6;   // seconds

    static bool IsShowing();
    void Play(AdKind kind, std::function<void(ShowResult)> onEnd);
    // Called by the button in the corner. Closing before the advertisement's end costs the reward.
    void Close();

    void OnFrame() override;
    // A new scene may remove the screen while the advertisement still plays: then the result is Failed. When a result
    // was told before, this changes nothing.
    void OnDestroyed() override { Finish(ShowResult::Failed); }

    static void Describe(auto& type) {
        type.Field("Photograph", &AdScreen::Photograph);
        type.Field("Picture", &AdScreen::Picture);
        type.Field("Headline", &AdScreen::Headline);
        type.Field("Slogan", &AdScreen::Slogan);
        type.Field("Counter", &AdScreen::Counter);
        type.Field("Progress", &AdScreen::Progress);
        type.Field("Stage", &AdScreen::Stage);
        type.Field("Length", &AdScreen::Length);
    }

private:
    // True when closing costs nothing: at the advertisement's end, and always in a commercial break, which pays no
    // reward.
    bool IsSeen() const;
    void Finish(ShowResult result);

    static inline Ref<AdScreen> _showing;
    AdKind _kind = AdKind::Interstitial;
    std::function<void(ShowResult)> _onEnd;
    float _played = 0;
};

}  // namespace vexa
