#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

struct ColorSettings {
    int Red = 0, Green = 0, Blue = 0;

    static void Describe(auto& type) {
        type.Field("Red", "R", &ColorSettings::Red);
        type.Field("Green", "G", &ColorSettings::Green);
        type.Field("Blue", "B", &ColorSettings::Blue);
    }
};

struct CarCustomizationSetup {
    std::string CarId;
    std::string SplatmapId;  // the picture of its skin
    ColorSettings Colors;    // kept, but nothing reads it yet

    static void Describe(auto& type) {
        type.Field("CarId", "CI", &CarCustomizationSetup::CarId);
        type.Field("SplatmapId", "SI", &CarCustomizationSetup::SplatmapId);
        type.Field("Colors", "C", &CarCustomizationSetup::Colors);
    }
};

// The looks of cars, as this device keeps them.
class CarCustomizationManager {
public:
    static CarCustomizationManager& Instance();

    std::vector<CarCustomizationSetup> CarCustomizationSetups;

    // Reads the stored setups; a damaged text leaves the list as it is.
    void Init();
    void SaveSetupsToPrefs() const;
    // The picture of a random skin; empty while there are no skins.
    std::string RandomizedSplatmap() const;
};

}  // namespace vexa
