/*
 * Sends a friend invitation to a player found by his number. A click reads the number from the
 * input field and locks the field and the button until the server answers. The answer brings a
 * notice, then unlocks and empties the field.
 */
#include "social/team/StateFriendsView.h"

#include <charconv>

#include "backend/ServerAPI.h"
#include "engine/scene/Call.h"
#include "player/record/PlayerData.h"
#include "social/team/StateTeamView.h"

namespace vexa {

static const RegisterComponent<StateFriendsView> registered("StateFriendsView");
static const RegisterCall<&StateFriendsView::OnAddFriendClicked> adds("StateFriendsView.Add");

void StateFriendsView::OnStateActivated() {
    inspYourId->Value = std::to_string(PlayerData::Self->Profile.ShortId);
    StateTeamViewBase::OnStateActivated();
    Lock(false);
}

void StateFriendsView::Lock(bool isLocked) {
    inspAddFriendInputField->Interactable = inspAddFriendButton->Interactable = !isLocked;
}

void StateFriendsView::OnAddFriendClicked() {
    const std::string& text = inspAddFriendInputField->Value;
    int number = 0;
    // from_chars stops at the first character that doesn't fit: "12a" leaves `end` before the "a",
    // and a number too large for an int sets `error`. Both are refused below.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (text.empty()) return;
    if (error != std::errc() || end != text.data() + text.size()) return TellTeamNews("Friends/Unknown");
    SendFriendInvite(number);
}

void StateFriendsView::SendFriendInvite(int friendId) {
    Lock(true);
    ServerAPI::FriendAPI::SendFriendInvite(
        [self = Ref<StateFriendsView>(this)](const auto& result) {
            // The notice doesn't need this page, so it comes before the check that the page still
            // exists.
            TellTeamNews(result.Data.IsDone() ? "Friends/Invited" : "Friends/Unknown");
            if (!self) return;
            self->Lock(false);
            self->inspAddFriendInputField->Set("");
        },
        {PlayerData::Self->Profile.Id, friendId});
}

}  // namespace vexa
