#include "vehicle/body/CarBodyDesign.h"

#include <map>

#include "engine/base/Files.h"

namespace vexa {

namespace {

// The part of a car's file that says how it looks.
struct BodyFile {
    CarBodyDesign Body;

    static void Describe(auto& type) { type.Field("Body", &BodyFile::Body); }
};

CarBodyDesign Read(const std::string& name) {
    if (name.empty()) return {};
    const std::string file = "cars/" + name + ".json";
    BodyFile read;
    Problems problems;
    const Json json = Files::ReadJson(Files::Content() / file);
    if (!json.IsNull()) FromJson(json, read, &problems);
    for (const std::string& problem : problems) LogError(file + ": " + problem);
    // Nothing can be meshed along a line that is a mere point, or leads back.
    for (const auto* line : {&read.Body.Shoulder, &read.Body.Plan, &read.Body.Section}) {
        const bool isSorted = std::ranges::is_sorted(*line, {}, &Vector2::X);
        if (line->size() >= 2 && isSorted) continue;
        LogError(file + ": Body: Shoulder, Plan and Section need two points or more, in order");
        return {};
    }
    return read.Body;
}

}  // namespace

const CarBodyDesign& CarBodyDesign::Of(const CarValues& values) {
    static std::map<std::string, CarBodyDesign> known;
    const auto found = known.find(values.File);
    return found != known.end() ? found->second : known.emplace(values.File, Read(values.File)).first->second;
}

}  // namespace vexa
