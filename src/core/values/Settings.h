#pragma once

#include "core/values/Constants.h"
#include "engine/base/Preferences.h"

namespace vexa {

// A switch of the player's, kept on this machine.
class Setting {
public:
    constexpr explicit Setting(const char* key, bool isOnAtFirst = true) : _key(key), _isOnAtFirst(isOnAtFirst) {}

    bool IsOn() const {
        if (!WasChosen()) return _isOnAtFirst;
        return engine::Preferences::GetString(_key) == Constants::TRUE;
    }
    bool WasChosen() const { return engine::Preferences::Has(_key); }
    void Set(bool on) const { engine::Preferences::Set(_key, on ? Constants::TRUE : Constants::FALSE); }

private:
    const char* _key;
    bool _isOnAtFirst;
};

// A new switch is a line here, asked as `Settings::NAME.IsOn()`. A setting with more than two values has a class of
// its own, such as CameraChoice.
namespace Settings {

inline constexpr Setting HIGHFRAMERATE{"HIGHFRAMERATE"};  // 60 pictures a second in place of 30
inline constexpr Setting HIGHQUALITYGRAPHICS{"HighQualityGraphics"};
inline constexpr Setting MUSIC{"MusicEnabled"};
inline constexpr Setting SOUNDS{"SoundsEnabled"};
inline constexpr Setting NOTIFICATIONSENABLED{"NOTIFICATIONSENABLED"};  // messages that the game shows by itself

}  // namespace Settings

}  // namespace vexa
