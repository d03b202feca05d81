#include "vehicle/drive/Drv_Settings.h"

#include "engine/base/Files.h"

namespace vexa {

Drv_Settings& Drv_Settings::Instance() {
    static Drv_Settings settings = [] {
        const char* file = "config/Drv_Settings.json";
        Problems problems;
        auto read = FromJson<Drv_Settings>(Files::ReadJson(Files::Content() / file), &problems);
        for (const std::string& problem : problems) LogError(std::string(file) + ": " + problem);
        return read;
    }();
    return settings;
}

}  // namespace vexa
