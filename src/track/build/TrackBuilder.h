#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "track/build/GeneratorBase.h"

namespace vexa {

class TrackObjectGenerator;

// A theme, such as the desert: its colours, and the steps that build a track of this theme in the scene. The steps read
// the track's record and run in order.
class TrackBuilder : public Component {
public:
    std::string TrackDataTemplate;  // unused: the name of a finished track of this theme
    std::string ThemeName;          // for SkyboxController in src/spare
    std::string ThemeId;
    // All steps on this object and below it, in order.
    std::vector<Ref<GeneratorBase>> TrackModifiers;
    std::string Ground = "Sand";  // the Surface beside the road
    // Every colour of the theme by name, as "#RRGGBB".
    std::map<std::string, std::string> Palette;
    std::string Look;                            // a variant of the theme, as in content/themes/looks; or empty
    std::map<std::string, std::string> Accents;  // the colours of the Palette that the look changes
    std::vector<std::string> Sponsors;           // names on boards and on the road: capitals and digits

    // When false, as without a screen, steps leave out what is only looked at.
    bool IsSeen = true;

    // Runs the steps, at most one in each frame.
    Routine BuildTrack(Track& track);
    // Called when the cars of a race stand on the finished track. Some steps can do a part of their work only then.
    void MeetCars(Track& track);
    // The mode that all steps build for.
    ObjectMode Mode() const { return TrackModifiers.empty() ? ObjectMode::Play : TrackModifiers.front()->CreateFor; }
    vexa::TrackObjectGenerator* TrackObjectGenerator() const;
    // White, with a warning, for a name that the theme lacks.
    Color PaletteColor(const std::string& name) const;

    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("TrackDataTemplate", &TrackBuilder::TrackDataTemplate);
        type.Field("ThemeName", &TrackBuilder::ThemeName);
        type.Field("ThemeId", &TrackBuilder::ThemeId);
        type.Field("Ground", &TrackBuilder::Ground);
        type.Field("Palette", &TrackBuilder::Palette);
        type.Field("Look", &TrackBuilder::Look);
        type.Field("Accents", &TrackBuilder::Accents);
        type.Field("Sponsors", &TrackBuilder::Sponsors);
    }
};

}  // namespace vexa
