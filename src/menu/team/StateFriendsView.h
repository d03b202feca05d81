#pragma once

#include "backend/ServerAPI.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/ui/text/InputField.h"
#include "menu/team/StateTeamViewBase.h"
#include "social/list/UIListScroller.h"

namespace vexa {

// The player's friends, and players that have asked to be his friends. Others find him by his number, and he finds them
// by theirs.
class StateFriendsView : public StateTeamViewBase {
public:
    Ref<Text> inspYourId;
    Ref<InputField> inspAddFriendInputField;
    Ref<LocalizedButton> inspAddFriendButton;
    Ref<UIListScroller> Friends;
    Ref<Text> Notice;  // in place of an empty list: it is loading, or there is nobody

    void OnCreated() override;
    void OnStateActivated() override;
    void OnAddFriendClicked();

    static void Describe(auto& type) {
        StateTeamViewBase::Describe(type);
        type.Field("inspYourId", &StateFriendsView::inspYourId);
        type.Field("inspAddFriendInputField", &StateFriendsView::inspAddFriendInputField);
        type.Field("inspAddFriendButton", &StateFriendsView::inspAddFriendButton);
        type.Field("Friends", &StateFriendsView::Friends);
        type.Field("Notice", &StateFriendsView::Notice);
    }

private:
    void SendFriendInvite(int friendId);
    void Lock(bool isLocked);  // the field and its button, while an invitation is on its way
    void FetchFriends(std::function<void(const FriendsDTO&)> then = {});
    static void FetchMail();  // reads the mail anew: the letters of answered invitations are gone
    // What a request calls when the server has answered. Whatever the answer is, the list and the mail are read anew.
    auto ThenFetch() {
        return [self = Ref<StateFriendsView>(this)](const auto&) {
            if (self) self->FetchFriends();
            FetchMail();
        };
    }
    void Show(FriendsDTO friends);
    std::shared_ptr<PlayerChoiceData> InvitationRow(const PlayerDTO& player);
    std::shared_ptr<PlayerChoiceData> FriendRow(const PlayerDTO& player, bool mayTakeIntoTeam);
    void Remove(const std::string& playerId);
    void AskToRemove(const PlayerItemData& player);
};

}  // namespace vexa
