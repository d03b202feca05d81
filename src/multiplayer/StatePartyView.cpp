#include "multiplayer/StatePartyView.h"

#include <algorithm>

#include "core/flow/MainController.h"
#include "core/popups/PopupNotification.h"
#include "engine/base/Localization.h"
#include "engine/base/text/OneLine.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/PartyMember.h"
#include "protocol/relay/RoomWords.h"

namespace vexa {

using relay::GameHelper;

static const RegisterComponent<StatePartyView> registered("StatePartyView");
static const RegisterComponent<StatePartyInviteOverlay> overlay("StatePartyInviteOverlay");
static const RegisterCall<&StatePartyInviteOverlay::Enter> enters("StatePartyInviteOverlay.Enter");
static const RegisterCall<&StatePartyView::SwitchReady> ready("StatePartyView.SwitchReady");
static const RegisterCall<&StatePartyView::LeaveRoom> leaves("StatePartyView.LeaveRoom");

void StatePartyInviteOverlay::OnCreated() {
    StateWithView::OnCreated();
    RoomName->Submitted.Add(this, [this](const std::string&) { Enter(); });
}

void StatePartyInviteOverlay::OnStateActivated() {
    StateWithView::OnStateActivated();
    if (RoomName->Value.empty()) RoomName->Set(CustomRaceHelper::RoomName());
}

void StatePartyInviteOverlay::Enter() {
    const std::string name = OneLine(RoomName->Value);  // without line breaks and invisible signs
    if (name.empty()) return RoomName->Focus();
    CustomRaceHelper::Meeting().Enter(name);
    EndState();
}

bool StatePartyView::Open() {
    MainController* main = MainController::Instance();
    BaseController* scene = main ? main->CurrentController() : nullptr;
    auto* party = World::Instance().FindFirst<StatePartyView>(InactiveToo);
    if (!scene || !party || party->State == StateActive) return false;
    scene->SetActiveState(party);
    return true;
}

static void Tell(const std::string& term) {
    PopupNotificationContent content;
    content.Title = Localization::Translate("Menu/Friends");
    content.Message = Localization::Translate(term);
    ShowPopupNotification(std::move(content));
}

void StatePartyView::OnCreated() {
    StateWithView::OnCreated();
    CustomRaceHelper::OnEnded.Add(this, [this](const std::string& reason) {
        if (State != StateActive) return;
        if (!reason.empty()) Tell(reason);
        ShowRoom();
        StateManager->SetActiveState(Invite);
    });
}

void StatePartyView::OnStateActivated() {
    StateWithView::OnStateActivated();
    ShowRoom();
    // `IsCustomRace` holds as long as the player is in a friends' room, also between its races.
    if (CustomRaceHelper::IsCustomRace)
        CustomRaceHelper::Reset();  // back from a race: the friends' room is made ready for the next
    else
        StateManager->SetActiveState(Invite);
}

void StatePartyView::OnChildStateEnded(StateBase& childState) {
    // When the player closes `Invite` without naming a room, this page has nothing to show, and closes as well.
    if (&childState == Invite.Get() && !CustomRaceHelper::IsCustomRace) return EndState();
    ShowRoom();
}

void StatePartyView::EndState() {
    // The room is left only after the page has ended. While the page is active, leaving the room opens `Invite`.
    StateWithView::EndState();
    LeaveRoom();
}

void StatePartyView::LeaveRoom() {
    if (CustomRaceHelper::IsCustomRace) CustomRaceHelper::Meeting().Leave();
}

void StatePartyView::SwitchReady() {
    GameHelper& session = GameHelper::Session();
    if (session.netClient->Room->HasJoinedRoom && !CustomRaceHelper::IsRacing())
        CustomRaceHelper::SetReady(!session.GetLocalPlayer()->ClientData[MemberWords::WantsToRace].AsBool());
}

void StatePartyView::ShowRoom() {
    Room->SetActive(CustomRaceHelper::IsCustomRace);
    Lobby->SetActive(!CustomRaceHelper::IsCustomRace);
    RoomName->Value = Text::EscapeLine(CustomRaceHelper::RoomName());
    _shown.clear();  // so that UpdateState fills the list of members anew
}

void StatePartyView::UpdateState() {
    if (!CustomRaceHelper::IsCustomRace) return;
    const relay::Room& room = *GameHelper::Session().netClient->Room;
    // Everything that the list of members depends on, as one text. The list is filled anew when this text changes.
    std::string content = room.RoomData[RoomWords::TrackId].AsString() + std::to_string(room.MasterClientID) +
                          (CustomRaceHelper::IsRacing() ? " races" : "") +
                          (CustomRaceHelper::Meeting().IsLost() ? " lost" : "");
    for (const auto& member : room.Clients)
        content += "\n" + member->ToString() + std::to_string(member->VeterancyRating()) +
                   (member->ClientData[MemberWords::WantsToRace].AsBool() ? "+" : "-");
    if (content == _shown) return;
    _shown = std::move(content);
    ShowMembers(room);
}

void StatePartyView::ShowMembers(const relay::Room& room) {
    const std::string& track = room.RoomData[RoomWords::TrackId].AsString();
    const bool isTrackKnown = MasterCatalog::TrackExists(track);
    Place->Owner().SetActive(isTrackKnown);
    if (isTrackKnown) Place->Show(MasterCatalog::GetTrack(track).Data());

    const relay::Player& me = *GameHelper::Session().netClient->Me;
    const bool areRacing = CustomRaceHelper::IsRacing();
    const auto idOf = [](const Object* row) { return row->Get<PartyMember>()->Id(); };
    for (Object* row : std::vector(Members->Children())) {
        const bool hasLeft = !room.GetPlayer(idOf(row), relay::Room::OnlyPresent);
        if (hasLeft) row->DestroyNow();
    }
    // Each member keeps his row, and only its content changes. A new row would also have a new button for sending the
    // member away. Then a member who changes something all the time could never be sent away: the button would be gone
    // before the finger has let go of it.
    for (const auto& member : room.Clients) {
        const auto oldRow = std::ranges::find(Members->Children(), member->ID, idOf);
        Object* row = oldRow != Members->Children().end() ? *oldRow : Instantiate(MemberRow, Members);
        const bool maySendAway = me.IsMaster() && !member->IsMe && !areRacing;
        if (row) row->Get<PartyMember>()->Show(*member, maySendAway);
    }

    const bool isReady = me.ClientData[MemberWords::WantsToRace].AsBool();
    const bool isAlone = room.Clients.size() < Limits::FewestFriends;
    const bool hasGivenUp = me.ClientData[MemberWords::HasGone].AsBool();
    // True when the player stays in the menu while others race. If he races himself, he needs no hint: the race scene
    // is about to open.
    const bool looksOn = areRacing && (hasGivenUp || !room.HasPlace(me));
    const auto countReady = std::ranges::count_if(
        room.Clients, [](const auto& member) { return member->ClientData[MemberWords::WantsToRace].AsBool(); });
    // Once enough members for a race are ready, they wait at most a minute for the rest. The hints say so.
    const bool areEnoughReady = countReady >= Limits::FewestFriends;
    const char* hintWhenReady = areEnoughReady ? "Menu/Friends/Waiting a Minute" : "Menu/Friends/Waiting";
    const char* hintWhenNotReady = areEnoughReady ? "Menu/Friends/Others Ready" : "Menu/Friends/All Ready";
    ReadyButton->Interactable = room.HasJoinedRoom && !areRacing;
    Hint->Value = Localization::Translate(CustomRaceHelper::Meeting().IsLost() ? "Menu/Friends/Returning"
                                          : !room.HasJoinedRoom                ? "Menu/Friends/Connecting"
                                          : looksOn                            ? "Menu/Friends/Still Driving"
                                          : isAlone                            ? "Menu/Friends/Alone"
                                          : isReady                            ? hintWhenReady
                                                                               : hintWhenNotReady);
    ReadyButton->SetLocalizedText(Localization::Translate(isReady ? "Menu/Friends/Not Ready" : "Menu/Friends/Ready"));
    ReadyButton->ChangeColor(isReady ? ButtonColorScheme::Default : ButtonColorScheme::Confirm);
}

}  // namespace vexa
