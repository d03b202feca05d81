/*
 * Adds up frame times to step through a list of pictures, and hands the current one to the
 * SpriteRenderer of the same object. Stopping disables that renderer, and showing a picture
 * enables it again.
 */
#include "spare/core/SpriteAnimation.h"

namespace vexa {

static const RegisterComponent<SpriteAnimation> registered("SpriteAnimation");

void SpriteAnimation::StartPlayingAnimtion() {
    Playing = true;
    _frame = 0;
    _shownFor = 0;
    ShowFrame();
}

void SpriteAnimation::StopPlayingAnimation() {
    Playing = false;
    Owner().GetOrAdd<SpriteRenderer>().SetEnabled(false);
}

void SpriteAnimation::OnFrame() {
    if (!Playing) return;
    _shownFor += Time::Delta();
    if (_shownFor <= UpdateRate) return;  // UpdateRate is the number of seconds for which a picture shows
    // The surplus time is dropped, so a long frame still moves the film on by one picture at most.
    _shownFor = 0;
    if (++_frame >= Sprites.size()) {
        if (!Loop) return StopPlayingAnimation();
        _frame = 0;
    }
    ShowFrame();
}

void SpriteAnimation::ShowFrame() {
    auto& sprite = Owner().GetOrAdd<SpriteRenderer>();
    sprite.SetEnabled(!Sprites.empty());
    if (!Sprites.empty()) sprite.Texture = Sprites[_frame];
}

}  // namespace vexa
