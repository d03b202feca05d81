#include "menu/MenuLandscape.h"

#include "engine/graphics/MeshRenderer.h"
#include "track/SceneryModel.h"
#include "track/SceneryPiece.h"
#include "track/TrackBuilder.h"

namespace vexa {

static const RegisterComponent<MenuLandscape> registered("MenuLandscape");

void MenuLandscape::OnCreated() {
    const TrackBuilder& theme = *Owner().Get<TrackBuilder>();
    for (const SceneryPiece* piece : Owner().GetAllInChildren<SceneryPiece>())
        piece->Owner().Add<MeshRenderer>().SetMesh(SceneryModel::Get(piece->Model, theme).Shape);
}

}  // namespace vexa
