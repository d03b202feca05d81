#include "menu/MenuLandscape.h"

#include "engine/graphics/MeshRenderer.h"
#include "track/build/TrackBuilder.h"
#include "track/scenery/SceneryModel.h"
#include "track/scenery/SceneryPiece.h"

namespace vexa {

static const RegisterComponent<MenuLandscape> registered("MenuLandscape");

void MenuLandscape::OnCreated() {
    const TrackBuilder& theme = *Owner().Get<TrackBuilder>();
    for (const SceneryPiece* piece : Owner().GetAllInChildren<SceneryPiece>())
        piece->Owner().Add<MeshRenderer>().SetMesh(SceneryModel::Get(piece->Model, theme).Shape);
}

}  // namespace vexa
