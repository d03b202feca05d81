#pragma once

#include "core/UseEngine.h"
#include "engine/input/Input.h"

namespace vexa {

// With Keyboard, the player drives with keys, except while he touches the controls on the screen. With Mobile and
// Custom, he drives only with the controls on the screen.
enum class ControllerType { Keyboard, Mobile, Custom };
inline constexpr std::string_view ControllerTypeNames[] = {"Keyboard", "Mobile", "Custom"};
constexpr std::span<const std::string_view> NamesOf(ControllerType) { return ControllerTypeNames; }

// The value None hides the player's speed and boost. UI and Legacy both show them, in the same way.
enum class UIType { UI, Legacy, None };
inline constexpr std::string_view UITypeNames[] = {"UI", "Legacy", "None"};
constexpr std::span<const std::string_view> NamesOf(UIType) { return UITypeNames; }

// Switches and keys that all cars share; content/config/Drv_Settings.json.
struct Drv_Settings {
    float maxAngularVelocity = 6;  // radians a second
    ControllerType controllerType = ControllerType::Keyboard;
    UIType uiType = UIType::UI;
    std::vector<std::string> steerLeft{"Left", "A"}, steerRight{"Right", "D"};
    // Only used with EnvironmentSettings::DisablePermanentGas: otherwise a car gives gas by itself.
    std::vector<std::string> gas{"Up", "W"};
    std::vector<std::string> boostKB{"F", "Space", "LeftShift"};
    bool autoReset = true;         // a car that has fallen over is put back on its wheels
    std::string contactParticles;  // template of the sparks where a car touches something
    // Drv_MobileButtons::ChangeController sets these two, but nothing reads them. How the player steers is told by
    // Drv_MobileButtons::ChosenController.
    bool useAccelerometerForSteering = false;
    bool useSteeringWheelForSteering = false;
    std::vector<float> cameraDistances{1};  // factors on the track's own camera distance; the player chooses one
    bool dontUseAnyParticleEffects = false;
    bool dontUseSkidmarks = false;
    std::vector<std::string> crashClips;

    static Drv_Settings& Instance();

    static void Describe(auto& type) {
        using S = Drv_Settings;
        type.Field("maxAngularVelocity", &S::maxAngularVelocity);
        type.Field("controllerType", &S::controllerType);
        type.Field("uiType", &S::uiType);
        type.Field("steerLeft", &S::steerLeft);
        type.Field("steerRight", &S::steerRight);
        type.Field("gas", &S::gas);
        type.Field("boostKB", &S::boostKB);
        type.Field("autoReset", &S::autoReset);
        type.Field("contactParticles", &S::contactParticles);
        type.Field("cameraDistances", &S::cameraDistances);
        type.Field("dontUseAnyParticleEffects", &S::dontUseAnyParticleEffects);
        type.Field("dontUseSkidmarks", &S::dontUseSkidmarks);
        type.Field("crashClips", &S::crashClips);
    }
};

}  // namespace vexa
