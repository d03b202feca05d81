#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Volumes for groups of sounds. A group's name is its path, as in "Car/Tires/Skid": its parents' volumes
// count too, and "Master" counts for all.
class Mixer {
public:
    struct Group {
        std::string Name;
        float Volume = 1;
        static void Describe(auto& type) {
            type.Field("Name", &Group::Name);
            type.Field("Volume", &Group::Volume);
        }
    };
    std::vector<Group> Groups;

    // The first group whose name contains the text; null when there is none.
    Group* FindGroup(std::string_view text);
    // The volume of a group times those of its parents and of "Master". What isn't listed in Groups counts as 1.
    float TotalVolume(std::string_view group) const;

    // Reads content/config/NAME.json and makes it the mixer that all sources go through.
    static Mixer& Load(std::string_view name);
    static Mixer& Active();

    static void Describe(auto& type) { type.Field("Groups", &Mixer::Groups); }
};

}  // namespace engine
