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

    // Makes a builder of that theme at the root of the scene. The caller gives it a parent or destroys it. `mode` says
    // whether the track is built for the editor, for a race, or only to be looked at.
    TrackBuilder* InstantiateBuilderByThemeId(std::string_view themeId, ObjectMode mode);
    // Makes a builder for the track of that record. The record's environment names a look, which is a template in
    // content/themes/looks. When there is no such look, the template of the record's theme is taken.
    TrackBuilder* InstantiateBuilderFor(const TrackData& record, ObjectMode mode);
    // The name of the theme's template. When no theme has that id, the log gets a warning, and the first theme's
    // template is returned.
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
