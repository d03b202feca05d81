/*
 * Fills the friends page from the server's answers and sends the player's choices back. Opening
 * the page starts FetchFriends, whose answer Show turns into rows. A button that accepts, declines
 * or removes sends a request, and its answer leads to another fetch, so the list isn't edited
 * here. Adding by number locks the input, waits for the answer, fetches the friends again and only
 * then tells the outcome, because that depends on the new list. Server callbacks that use the page
 * hold a Ref and test it, since the page may be gone by then.
 */
#include "menu/team/StateFriendsView.h"

#include <algorithm>

#include "core/popups/PopupConfirmation.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "menu/team/StateTeamView.h"
#include "player/record/PlayerData.h"
#include "protocol/CompactText.h"
#include "social/events/EventCalendar.h"
#include "social/list/TeamRules.h"
#include "social/team/TeamMembership.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

static const RegisterComponent<StateFriendsView> registered("StateFriendsView");
static const RegisterCall<&StateFriendsView::OnAddFriendClicked> adds("StateFriendsView.Add");

void StateFriendsView::OnCreated() {
    StateTeamViewBase::OnCreated();
    inspAddFriendInputField->Submitted.Add([this](const std::string&) { OnAddFriendClicked(); });
}

void StateFriendsView::OnStateActivated() {
    inspYourId->Value = std::to_string(PlayerData::Self->Profile.ShortId);
    StateTeamViewBase::OnStateActivated();
    // An invitation from an earlier visit may still be unanswered. The page opens unlocked all the
    // same.
    Lock(false);
    // Rows from an earlier visit stay in sight until the answer replaces them, so the loading text
    // is only for an empty list.
    if (Friends->Data().empty()) Notice->Value = Localization::Translate("Teams/Notices/Loading");
    FetchFriends();
}

// Show works on its own copy, so `then` gets the friends in the order of the answer. It runs after
// Show, and also when the page is gone.
void StateFriendsView::FetchFriends(std::function<void(const FriendsDTO&)> then) {
    ServerAPI::SocialAPI::GetFriends([self = Ref<StateFriendsView>(this), then](const Result<FriendsDTO>& result) {
        if (self) self->Show(result.Data);
        if (then) then(result.Data);
    });
}

void StateFriendsView::FetchMail() {
    if (EventCalendar* calendar = EventCalendar::Instance()) calendar->Load();  // also loads the mail
}

void StateFriendsView::Show(FriendsDTO friends) {
    // Most trophies first. Friends with equal trophies keep the order in which they came.
    std::ranges::stable_sort(friends.Friends, std::greater(),
                             [](const PlayerDTO& player) { return PlayerItemData(player).Trophies; });
    const auto& team = TeamMembership::Current();
    // Worked out once here, as it is the same for every row. The team is tested before it is read,
    // because the player may have none.
    const bool mayTakeIntoTeam = team && Leads(*team, PlayerData::Self->Profile.Id);
    UIListScroller::Items rows;
    for (const PlayerDTO& player : friends.Inviting) rows.push_back(InvitationRow(player));
    // The list numbers its rows from FirstPosition on. The first friend, below the invitations, gets number 1.
    Friends->FirstPosition = 1 - static_cast<int>(rows.size());
    // With two invitations FirstPosition is -1: they count as -1 and 0, and the first friend as 1.
    // The friends must be added after that sum, or they would be counted as invitations.
    for (const PlayerDTO& player : friends.Friends) rows.push_back(FriendRow(player, mayTakeIntoTeam));
    // This has to come before the update, which moves the rows away.
    Notice->Value = rows.empty() ? Localization::Translate("Friends/Nobody") : "";
    Friends->Update(std::move(rows));
}

// The row of a player who wants to be a friend. AddFriends accepts his invitation.
std::shared_ptr<PlayerChoiceData> StateFriendsView::InvitationRow(const PlayerDTO& player) {
    auto row = std::make_shared<PlayerChoiceData>(player);
    row->Note = Localization::Translate("Friends/Wants to Be");
    // The actions copy the id, because `player` belongs to the list in Show and is gone when a
    // button is pressed.
    row->Yes = {"Teams/Requests/Accept",
                [this, id = player.Id] { ServerAPI::SocialAPI::AddFriends(ThenFetch(), {id}); }};
    row->No = {"Teams/Requests/Decline", [this, id = player.Id] { Remove(id); }};
    return row;
}

std::shared_ptr<PlayerChoiceData> StateFriendsView::FriendRow(const PlayerDTO& player, bool mayTakeIntoTeam) {
    auto row = std::make_shared<PlayerChoiceData>(player);
    row->Note = Text::EscapeLine(row->TeamName);
    // An empty team name is the sign that the friend has no team. Otherwise the row gets no button
    // for an invitation here.
    if (mayTakeIntoTeam && row->TeamName.empty())
        row->Yes = {"Friends/Into Team", [id = player.Id] {
                        InviteToTeam(id, [](const auto& result) {
                            TellTeamNews(result.Data.IsDone() ? "Friends/Invited" : "Teams/Notices/Declined");
                        });
                    }};
    // The question needs both the name and the id later, so the action keeps a copy of the whole
    // item.
    row->No = {"Friends/Remove", [this, friendData = PlayerItemData(player)] { AskToRemove(friendData); }};
    return row;
}

// Serves both to decline an invitation and to end a friendship: the server gets the same request
// for either.
void StateFriendsView::Remove(const std::string& playerId) {
    ServerAPI::SocialAPI::RemoveFriends(ThenFetch(), {playerId});
}

void StateFriendsView::AskToRemove(const PlayerItemData& player) {
    PopupConfirmationContent question;
    question.ConfirmIsRed = true;
    // The message is read as markup, as the line break shows, so the name is escaped before it is
    // joined to it.
    question.Message = Localization::Translate("Friends/Remove Question") + "<br>" + Text::EscapeLine(player.Name);
    question.ConfirmationAction = [self = Ref<StateFriendsView>(this), id = player.Id] {
        if (self) self->Remove(id);
    };
    ShowPopupConfirmation(std::move(question));
}

void StateFriendsView::Lock(bool isLocked) {
    inspAddFriendInputField->Interactable = inspAddFriendButton->Interactable = !isLocked;
}

void StateFriendsView::OnAddFriendClicked() {
    const std::string& text = inspAddFriendInputField->Value;
    if (text.empty()) return;
    // Text that gives no number is answered like an unknown player, without asking the server. The
    // field keeps it for correction.
    const auto number = CompactText::ToInt(text);
    if (!number) return TellTeamNews("Friends/Unknown");
    SendFriendInvite(*number);
}

// The term of the text that tells what has become of an invitation. `friends` are those that the player has now.
static const char* OutcomeOf(int friendId, bool isDone, const std::vector<PlayerDTO>& friends) {
    const auto hasThisId = [=](const PlayerDTO& one) { return one.Profile && one.Profile->ShortId == friendId; };
    // The order matters. The friends are checked before `isDone`, because an invitation that meets
    // one from the other side succeeds and makes the two friends at once. If number 7 was invited
    // with success and is in the list now, the text says that they are friends, not that 7 was
    // invited.
    if (friendId == PlayerData::Self->Profile.ShortId) return "Friends/Own Number";
    if (std::ranges::any_of(friends, hasThisId)) return "Friends/Are Friends";
    return isDone ? "Friends/Invited" : "Friends/Unknown";
}

void StateFriendsView::SendFriendInvite(int friendId) {
    // Keeps a second invitation from being sent before the first is answered.
    Lock(true);
    ServerAPI::FriendAPI::SendFriendInvite(
        [self = Ref<StateFriendsView>(this), friendId](const auto& result) {
            if (!self) return;
            self->Lock(false);
            self->inspAddFriendInputField->Set("");
            // If the invited player had already sent an invitation himself, the two are friends now. The letter that
            // came with his invitation is gone then, so the mail is fetched, too.
            self->FetchFriends([friendId, isDone = result.Data.IsDone()](const FriendsDTO& friends) {
                TellTeamNews(OutcomeOf(friendId, isDone, friends.Friends));
            });
            // Doesn't wait for the friends: both requests are under way together.
            FetchMail();
        },
        {PlayerData::Self->Profile.Id, friendId});
}

}  // namespace vexa
