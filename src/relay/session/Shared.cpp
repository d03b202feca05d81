#include "relay/session/Shared.h"

#include "engine/base/Files.h"
#include "engine/base/Preferences.h"

namespace vexa::relay {

// What everybody in an online race must agree on.
const SharedData& Shared::Data() {
    if (!_data) Load();
    return *_data;
}

void Shared::Load() {
    if (Preferences::Has("shared")) {  // only ever written by hand, to try other values
        const std::string text(Preferences::GetString("shared"));
        const ParsedJson parsed = ParseJson(text);
        if (parsed && parsed.Value.IsObject()) {
            _data = FromJson<SharedData>(parsed.Value);
            return;
        }
        LogError("could not parse: " + parsed.Error);
        LogError(text);
    }
    _data = FromJson<SharedData>(Files::ReadJson(Files::Content() / "config/DefaultShared.json"));
}

}  // namespace vexa::relay
