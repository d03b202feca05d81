#pragma once

#include "core/popups/PopUpManager.h"
#include "gamedata/tracks/TrackData.h"

namespace engine {
class InputField;
class Text;
}  // namespace engine

namespace vexa {

struct PopupOwnTrackContent : PopupBaseContent {
    TrackData Track;
    std::function<void()> Changed;  // called after the track was renamed or deleted
};

// Renames or deletes a track that the player made.
class PopupOwnTrack : public PopupBase {
public:
    Ref<InputField> Name;
    Ref<Text> Error;

    void Initialize(PopupBaseContent& content) override;
    void Apply();  // takes the new name
    void Delete();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Name", &PopupOwnTrack::Name);
        type.Field("Error", &PopupOwnTrack::Error);
    }

private:
    PopupOwnTrackContent _content;
};

void ShowOwnTrack(const TrackData& track, std::function<void()> changed);

}  // namespace vexa
