#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "gamedata/tracks/TrackData.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

// The themes: every template in content/themes.
class ThemeManager {
public:
    static ThemeManager& Instance();

    // A builder of that theme, made at the root of the scene; the caller parents or destroys it. `mode` says whether it
    // builds for the editor, for a race, or only to be looked at.
    TrackBuilder* InstantiateBuilderByThemeId(std::string_view themeId, ObjectMode mode);
    // The same for a record's own theme, in the look that its environment names (content/themes/looks).
    TrackBuilder* InstantiateBuilderFor(const TrackData& record, ObjectMode mode);
    // The template's name; the first theme, after a warning, for an unknown id.
    const std::string& GetBuilderSourceByThemeId(std::string_view themeId);
    // A builder from the template of that name; null when there is none.
    TrackBuilder* InstantiateBuilder(const std::string& source, ObjectMode mode);

private:
    struct Theme {
        std::string Id, Source;
    };
    ThemeManager();
    std::vector<Theme> _themes;
};

}  // namespace vexa
