#include "trackeditor/states/StateEnvironmentMode.h"

#include "engine/base/Localization.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "gamedata/MasterCatalog.h"
#include "track/display/TrackPicture.h"

namespace vexa {

static RegisterComponent<StateEnvironmentMode> registered("StateEnvironmentMode");

// A track's look is its land and the hour of the day, as in "lavender-noon". The player can give his track any look
// that a track of the career has. There is a button for each look, and the button's object is named after the look.

void StateEnvironmentMode::OnStateActivated() {
    StateWithView::OnStateActivated();
    if (Row->Children().empty()) MakeButtons();
    MarkChosen();
}

void StateEnvironmentMode::MakeButtons() {
    for (const TrackAssetData& track : MasterCatalog::AllTracks()) {
        const std::string& look = track.Data().EnvironmentData.TrackEnvironmentTypeId;
        if (look.empty() || Row->Find(look)) continue;
        Object& button = Make(PlaceButton, Row);
        button.Name = look;
        button.GetInChildren<TrackPicture>(InactiveToo)->SetTrack(track.Id);
        button.GetInChildren<Text>(InactiveToo)->Value = Localization::Translate("Editor/Place/" + look);
        button.Get<Button>()->Clicked.Add([this, id = track.Id] { Choose(MasterCatalog::GetTrack(id).Data()); });
    }
}

const std::string& StateEnvironmentMode::Look() const {
    return _stateEditTrack->Track()->Data.EnvironmentData.TrackEnvironmentTypeId;
}

void StateEnvironmentMode::Choose(const TrackData& example) {
    const std::string look = example.EnvironmentData.TrackEnvironmentTypeId;
    if (!_stateEditTrack->AllowActions() || Look() == look) return;
    _stateEditTrack->ChangeTrack("Change place", [&](TrackData& data) {
        data.EnvironmentData.TrackEnvironmentTypeId = look;
        data.SetThemeId(example.ThemeId());
        data.TrackTheme = example.TrackTheme;
        constexpr bool isChanged = true;  // tells ChangeTrack to keep a step that the player can undo
        return isChanged;
    });
    MarkChosen();
}

void StateEnvironmentMode::MarkChosen() {
    const std::string& look = Look();
    for (Object* button : Row->Children()) button->Find("Mark")->SetActive(button->Name == look);
}

void StateEnvironmentMode::UpdateState() {
    // The player may have changed the look by the undo button, so the chosen button is marked anew in each frame. While
    // his fingers move the view he can't press undo, and nothing needs to be marked.
    if (Gestures::Current().Kind == GestureKind::None) MarkChosen();
    _stateEditTrack->UpdateState();
}

}  // namespace vexa
