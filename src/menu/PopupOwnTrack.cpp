#include "menu/PopupOwnTrack.h"

#include "core/popups/NameEntry.h"
#include "core/popups/PopupConfirmation.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/InputField.h"
#include "engine/ui/text/Text.h"
#include "track/records/OwnTracks.h"

namespace vexa {

static const RegisterPopup<PopupOwnTrack> registered("PopupOwnTrack", "popups/own-track");
static const RegisterCall<&PopupOwnTrack::Apply> applies("PopupOwnTrack.Apply");
static const RegisterCall<&PopupOwnTrack::Delete> deletes("PopupOwnTrack.Delete");

void PopupOwnTrack::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupOwnTrackContent>(content);
    // The popup is still open when it comes back from beneath another one. The name that the player has typed stays.
    if (Owner().ActiveSelf()) return;
    const std::string& name = _content.Track.TrackName;
    Name->Set(name == OwnTracks::Unnamed ? "" : name);
    Error->Value.clear();
}

void PopupOwnTrack::Apply() {
    const std::string name = NameEntry::ReadOrRefuse(*Name, *Error);
    if (name.empty()) return;
    // The track is read as it lies on the disk now: only its name changes. The service answers at once.
    bool isSaved = false;
    OwnTracks::Service().LoadTrack(
        _content.Track.Id,
        [&](TrackService::PlayerTrackData track) {
            track.trackData.TrackName = name;
            OwnTracks::Service().SaveTrack(track, [&] { isSaved = true; }, [](const std::string&) {});
        },
        [](const std::string&) {});
    if (!isSaved) return NameEntry::Refuse(*Name, *Error, Localization::Translate("Editor/Not Saved"));
    const auto changed = _content.Changed;
    Deactivate();
    if (changed) changed();
}

void PopupOwnTrack::Delete() {
    PopupConfirmationContent question;
    question.ConfirmIsRed = true;
    question.Message =
        Localization::Translate("Editor/Delete Track") + "\n" + Text::Escape(_content.Track.TranslatedName());
    question.ConfirmationAction = [id = _content.Track.Id, changed = _content.Changed] {
        OwnTracks::Service().DeleteTrack(id, [] {}, [](const std::string& error) { LogError(error); });
        if (changed) changed();
    };
    Deactivate();
    ShowPopupConfirmation(std::move(question));
}

void ShowOwnTrack(const TrackData& track, std::function<void()> changed) {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager) return;
    auto content = std::make_shared<PopupOwnTrackContent>();
    content->Track = track;
    content->Changed = std::move(changed);
    manager->Show<PopupOwnTrack>(content);
}

}  // namespace vexa
