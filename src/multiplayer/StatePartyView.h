#pragma once

#include "core/flow/StateWithView.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/ui/text/InputField.h"
#include "relay/room/Room.h"
#include "track/display/PlacePanel.h"

namespace vexa {

// Where friends name the room in which they meet.
class StatePartyInviteOverlay : public StateWithView {
public:
    Ref<engine::InputField> RoomName;

    void Enter();  // the room whose name stands in the input field

    void OnCreated() override;
    void OnStateActivated() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("RoomName", &StatePartyInviteOverlay::RoomName);
    }
};

// Friends on their way to a race of their own: a list that shows which of them are ready, and their chat.
class StatePartyView : public StateWithView {
public:
    Ref<StatePartyInviteOverlay> Invite;
    Ref<Object> Room, Lobby;  // Room is shown while the player is in a room, Lobby while he isn't
    Ref<Text> RoomName, Hint;
    Ref<PlacePanel> Place;  // shows the next track
    Ref<Object> Members;    // the list: a row for each friend in the room
    std::string MemberRow;  // the template of a row
    Ref<LocalizedButton> ReadyButton;

    // Opens this page. Called when the player touches a button for it, or comes back from a race with friends. Returns
    // false when the page can't open now.
    static bool Open();
    void SwitchReady();
    void LeaveRoom();

    void OnCreated() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        using S = StatePartyView;
        StateWithView::Describe(type);
        type.Field("Invite", &S::Invite);
        type.Field("Room", &S::Room);
        type.Field("Lobby", &S::Lobby);
        type.Field("RoomName", &S::RoomName);
        type.Field("Hint", &S::Hint);
        type.Field("Place", &S::Place);
        type.Field("Members", &S::Members);
        type.Field("MemberRow", &S::MemberRow);
        type.Field("ReadyButton", &S::ReadyButton);
    }

private:
    void ShowRoom();
    void ShowMembers(const relay::Room& room);

    std::string _shown;  // all that the list shows, as one text: when it changes, the list is filled anew
};

}  // namespace vexa
