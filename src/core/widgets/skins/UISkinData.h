#pragma once

#include <map>
#include <string>

#include "core/UseEngine.h"
#include "core/widgets/skins/UIColorScheme.h"
#include "engine/base/Files.h"

namespace vexa {

// What the skins of buttons and panels have in common: a sprite for each colour scheme. A skin is a file in
// content/skins.
struct UISkinData {
    std::string Dark, Light, Blue, Red, Green, Orange, Purple;

    static void Describe(auto& type) {
        type.Field("Dark", &UISkinData::Dark);
        type.Field("Light", &UISkinData::Light);
        type.Field("Blue", &UISkinData::Blue);
        type.Field("Red", &UISkinData::Red);
        type.Field("Green", &UISkinData::Green);
        type.Field("Orange", &UISkinData::Orange);
        type.Field("Purple", &UISkinData::Purple);
    }
};

// A record that content/ holds under that name ("skins/button"), read once.
template <class T>
const T& LoadAsset(const std::string& name) {
    static std::map<std::string, T> loaded;
    const auto found = loaded.find(name);
    if (found != loaded.end()) return found->second;
    return loaded[name] = FromJson<T>(Files::ReadJson(Files::Content() / (name + ".json")));
}

}  // namespace vexa
