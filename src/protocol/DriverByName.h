#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace vexa {

// A made-up driver from opponent-names.txt is the same person in the career and in the rooms of a relay: his face and
// his country follow from his name.
struct DriverByName {
    // A number that looks random, but is always the same for the same name.
    static std::size_t NumberOf(const std::string& name) {
        std::uint32_t number = 2166136261u;
        for (const char letter : name) number = (number ^ static_cast<std::uint8_t>(letter)) * 16777619u;
        return number >> 4;
    }
    // `faces` are all avatars but the first. Players have the first one until they choose another, so no driver has it.
    static std::string FaceOf(const std::string& name, std::span<const std::string> faces) {
        if (faces.empty()) return "";
        // The name draws one of all avatars, also the first. A driver who draws the first avatar gets the second one.
        // The shipped ghosts were recorded with these faces, so the draw must stay as it is.
        const std::size_t avatarCount = faces.size() + 1;
        const std::size_t drawn = NumberOf(name + "'s portrait") % avatarCount;
        return faces[drawn == 0 ? 0 : drawn - 1];
    }
    // The entry of opponents.json that stands for the driver of this name.
    template <class Person>
    static const Person& PersonOf(const std::string& name, const std::vector<Person>& people) {
        return people[NumberOf(name) % people.size()];
    }
};

}  // namespace vexa
