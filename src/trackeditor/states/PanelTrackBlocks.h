#pragma once

#include <string>
#include <vector>

#include "engine/ui/text/Text.h"
#include "track/build/TrackBlock.h"
#include "track/build/TrackBuilder.h"
#include "trackeditor/show/ModelPicture.h"

namespace vexa {

// A button that gives the selected piece of road another look.
class ButtonTrackBlock : public Component {
public:
    Ref<Text> BlockName;
    Ref<ModelPicture> Preview;

    void Initialize(TrackBlockSource& block);
    TrackBlockSource* BlockSource() const { return _block; }
    void OnPressed();

    static void Describe(auto& type) {
        type.Field("BlockName", &ButtonTrackBlock::BlockName);
        type.Field("Preview", &ButtonTrackBlock::Preview);
    }

private:
    Ref<TrackBlockSource> _block;
};

// The row of those buttons.
class PanelTrackBlocks : public Component {
public:
    std::string ButtonTrackBlockTemplate;
    Ref<Object> Row;

    // Shows all blocks of the builder's theme.
    void Initialize(TrackBuilder& trackBuilder);
    void ShowTrackBlocks(const std::vector<TrackBlockSource*>& blocks);
    void Hide() { SetVisible(false); }
    void SetVisible(bool visible) { Owner().SetActive(visible); }

    static void Describe(auto& type) {
        type.Field("ButtonTrackBlockTemplate", &PanelTrackBlocks::ButtonTrackBlockTemplate);
        type.Field("Row", &PanelTrackBlocks::Row);
    }

private:
    std::vector<Ref<Object>> _instantiatedButtons;
};

}  // namespace vexa
