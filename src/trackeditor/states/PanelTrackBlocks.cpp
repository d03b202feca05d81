#include "trackeditor/states/PanelTrackBlocks.h"

#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "track/road/TrackPathGenerator2.h"
#include "track/scenery/SceneryPiece.h"
#include "trackeditor/states/StateTrackMode.h"

namespace vexa {

static RegisterComponent<PanelTrackBlocks> registered("PanelTrackBlocks");
static RegisterComponent<ButtonTrackBlock> registeredButton("ButtonTrackBlock");
static RegisterCall<&ButtonTrackBlock::OnPressed> presses("ButtonTrackBlock.OnPressed");

void ButtonTrackBlock::Initialize(TrackBlockSource& block) {
    _block = &block;
    BlockName->Value = Localization::Translate("Editor/Block/" + block.TypeId);
    if (const auto* piece = block.Owner().Get<SceneryPiece>())
        Preview->Show(piece->Model, *block.Owner().GetInParents<TrackBuilder>());
}

void ButtonTrackBlock::OnPressed() { World::Instance().FindFirst<StateTrackMode>()->OnTrackBlockButtonClicked(*this); }

void PanelTrackBlocks::Initialize(TrackBuilder& trackBuilder) {
    std::vector<TrackBlockSource*> blocks;
    for (TrackBlockSource* block :
         trackBuilder.Owner().GetInChildren<TrackPathGenerator2>(InactiveToo)->TrackBlockSources)
        blocks.push_back(block);
    ShowTrackBlocks(blocks);
}

void PanelTrackBlocks::ShowTrackBlocks(const std::vector<TrackBlockSource*>& blocks) {
    for (Object* button : _instantiatedButtons)
        if (button) button->Destroy();
    _instantiatedButtons.clear();
    for (TrackBlockSource* block : blocks) {
        Object& button = Make(ButtonTrackBlockTemplate, Row);
        button.Get<ButtonTrackBlock>()->Initialize(*block);
        _instantiatedButtons.push_back(&button);
    }
}

}  // namespace vexa
