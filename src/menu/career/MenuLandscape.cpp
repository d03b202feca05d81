#include "menu/career/MenuLandscape.h"

#include <algorithm>

#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Show.h"
#include "gamedata/tracks/TrackData.h"
#include "track/build/TrackBuilder.h"
#include "track/land/ThemeManager.h"
#include "track/records/LoadTrack.h"
#include "track/scenery/SceneryModel.h"
#include "track/scenery/SceneryPiece.h"

namespace vexa {

static const RegisterComponent<MenuLandscape> registered("MenuLandscape");

static constexpr float DimmestSun = 2.2f;  // the car has to be seen at night too

// Takes the hue out of a light, but keeps its strength. The player chooses paint and buys cars in this light, so he
// must see their true colours.
static Color Neutral(Color light) {
    const float white = (light.R + light.G) / 2;  // blue adds hardly any brightness
    return {white, white, white, light.A};
}

static void ShowPieces(const Object& root, const TrackBuilder& theme) {
    for (const SceneryPiece* piece : root.GetAllInChildren<SceneryPiece>())
        piece->Owner().GetOrAdd<MeshRenderer>().SetMesh(SceneryModel::Get(piece->Model, theme).Shape);
}

void MenuLandscape::Paint(const TrackBuilder& theme) const {
    ShowPieces(*Places, theme);
    const std::pair<const Ref<Object>&, const char*> surfaces[] = {{Ground, "verge"}, {Road, "road"}, {Line, "line"}};
    for (const auto& [surface, color] : surfaces)
        if (auto* renderer = surface->Get<MeshRenderer>()) renderer->Tint = theme.PaletteColor(color);
}

void MenuLandscape::OnCreated() {
    const TrackBuilder& theme = *Owner().Get<TrackBuilder>();
    ShowPieces(Owner(), theme);  // Paint gives shapes only to the pieces in Places
    Paint(theme);
}

void MenuLandscape::Show(const TrackData& track) {
    const std::string& look = track.EnvironmentData.TrackEnvironmentTypeId;
    if (look == _look) return;
    _look = look;
    TrackBuilder* theme = ThemeManager::Instance().InstantiateBuilderFor(track, ObjectMode::Preview);
    if (!theme) return;
    // Some places belong to one look, others to all looks of a theme.
    for (Object* place : Places->Children()) place->SetActive(place->Name == look || place->Name == theme->ThemeId);
    Paint(*theme);

    // The sky and the strength of the sun are taken over from the track's theme. The sun's direction stays as it is, so
    // that the sun lights the car.
    const auto* air = theme->Owner().GetInChildren<Environment>();
    const auto* sun = theme->Owner().GetInChildren<Light>();
    if (auto* own = Owner().GetInChildren<Environment>(); own && air) {
        own->Air = air->Air;
        for (Color* light : {&own->Air.AmbientTop, &own->Air.AmbientBottom, &own->Air.Lamps}) *light = Neutral(*light);
    }
    if (auto* own = Owner().GetInChildren<Light>(); own && sun) {
        own->Color = Neutral(sun->Color);
        own->Intensity = std::max(sun->Intensity, DimmestSun);
    }
    theme->Owner().DestroyNow();
}

// `--show lookout/forest_5` shows the landscape that the menu has while the next race is on the track "forest_5".
static const RegisterShow shown("lookout", [](std::string_view trackId) {
    const auto track = ReadShippedTrack(std::string(trackId));
    Object* lookout = track ? Instantiate("widgets/evening/lookout") : nullptr;
    if (lookout) lookout->Get<MenuLandscape>()->Show(*track);
    return lookout != nullptr;
});

}  // namespace vexa
