#include "track/build/TrackBuilder.h"

#include "track/build/Track.h"
#include "track/build/TrackObjectGenerator.h"

namespace vexa {

void TrackBuilder::OnCreated() {
    if (!TrackModifiers.empty()) return;
    for (GeneratorBase* step : Owner().GetAllInChildren<GeneratorBase>(InactiveToo)) TrackModifiers.push_back(step);
}

Routine TrackBuilder::BuildTrack(Track& track) {
    for (const Ref<GeneratorBase>& step : TrackModifiers) {
        if (!step || !step->Enable) continue;
        const bool buildsForEditor = step->CreateFor == ObjectMode::Edit;
        if (buildsForEditor && !step->IsForEditor()) continue;  // the editor leaves out what only races need
        co_await step->ExecuteInSteps(track);
        co_await NextFrame();
    }
}

// Called when the cars of a race stand on the finished track. Some steps can do a part of their work only then.
void TrackBuilder::MeetCars(Track& track) {
    for (const Ref<GeneratorBase>& step : TrackModifiers)
        if (step && step->Enable) step->MeetCars(track);
}

vexa::TrackObjectGenerator* TrackBuilder::TrackObjectGenerator() const {
    return Owner().GetInChildren<vexa::TrackObjectGenerator>(InactiveToo);
}

Color TrackBuilder::PaletteColor(const std::string& name) const {
    if (const auto own = Accents.find(name); own != Accents.end()) return Color::Hex(own->second.c_str());
    const auto found = Palette.find(name);
    if (found != Palette.end()) return Color::Hex(found->second.c_str());
    LogWarning("Theme " + ThemeId + " has no colour \"" + name + "\"");
    return {};
}

static RegisterComponent<TrackBuilder> registered("TrackBuilder");

}  // namespace vexa
