#pragma once

#include "core/UseEngine.h"
#include "engine/sound/AudioSource.h"

namespace vexa {

class Drv_CarControllerV3;

// All sounds of a car except its engine: wind and tyres by its speed, metal along a wall or another car, the burn of
// a boost, landings, and pops from the exhaust when the driver takes his foot off the gas.
class CarSoundEffects : public Component {
public:
    Ref<Drv_CarControllerV3> Car;
    Ref<AudioSource> Moments;  // plays the landings and pops
    Ref<AudioSource> Wind, Tires, Scrape, Boost;
    std::vector<std::string> LandingClips, PopClips;

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        using C = CarSoundEffects;
        type.Field("Car", &C::Car);
        type.Field("Moments", &C::Moments);
        type.Field("Wind", &C::Wind);
        type.Field("Tires", &C::Tires);
        type.Field("Scrape", &C::Scrape);
        type.Field("Boost", &C::Boost);
        type.Field("LandingClips", &C::LandingClips);
        type.Field("PopClips", &C::PopClips);
    }

private:
    void PlayNext(const std::vector<std::string>& clips, float volume);
    void FollowScrape();
    void PopAfterGas();

    std::size_t _next = 0;  // counts the landings and pops, so that their clips take turns
    float _onGas = 0;       // seconds for which the driver has been on the gas
};

}  // namespace vexa
