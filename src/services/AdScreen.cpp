#include "services/AdScreen.h"

#include <cmath>

#include "core/widgets/BackKey.h"
#include "core/widgets/ReadPhotograph.h"
#include "engine/base/Localization.h"
#include "engine/base/Random.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "services/TransitionScreenAds.h"

namespace vexa {

static RegisterComponent<AdScreen> registered("AdScreen");
static RegisterCall<&AdScreen::Close> closes("AdScreen.Close");

// An advertisement that nobody closes is taken away this long after its end.
static constexpr float StandsFor = 8;  // seconds

bool AdScreen::IsShowing() { return _showing != nullptr; }

void AdScreen::Play(AdKind kind, std::function<void(ShowResult)> onEnd) {
    _showing = this;
    BackKey::LeaveTo(*this);
    _kind = kind;
    _onEnd = std::move(onEnd);
    const TransitionScreenAd& ad = TransitionScreenAd::ForPlayer();
    Photograph->Source = ReadPhotograph(ad.Car);
    Picture->Sprite = ad.ProductSprite();
    Picture->SetEnabled(!Photograph->Source);
    Headline->Value = ad.ProductName();
    Slogan->Value = Localization::Translate(ad.Slogan);
    Scale(*Stage.Get(), 1.08f, Length).From(Vector3::One).SetEase(Ease::InOutSine).SetUnscaled();
}

void AdScreen::OnFrame() {
    if (!_onEnd) return;
    _played += Time::UnscaledDelta();
    Progress->FillAmount = Clamp01(_played / Length);
    const int left = static_cast<int>(std::ceil(Length - _played));
    Counter->Value = left > 0 ? Localization::Translate("Ads/Ad") + "  " + std::to_string(left)
                              : Localization::Translate("Ads/Thanks");
    if (_played > Length + StandsFor) return Finish(ShowResult::Finished);
    if (!BackKey::WentDown(this)) return;
    BackKey::Take();
    if (IsSeen()) Close();  // earlier, the key does nothing: a slip mustn't cost the reward
}

// A commercial break pays no reward, so the player may close it at any time: it always counts as seen.
bool AdScreen::IsSeen() const { return _played >= Length || _kind == AdKind::Interstitial; }

void AdScreen::Close() { Finish(IsSeen() ? ShowResult::Finished : ShowResult::Skipped); }

void AdScreen::Finish(ShowResult result) {
    if (_showing == this) _showing = nullptr;
    const auto tell = std::exchange(_onEnd, {});
    if (!tell) return;
    Owner().Destroy();
    tell(result);
}

}  // namespace vexa
