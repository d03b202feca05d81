#pragma once

#include "backend/ServerAPI.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/ui/text/InputField.h"
#include "social/list/UIListScroller.h"
#include "social/team/StateTeamViewBase.h"

namespace vexa {

// The player's friends, and who would like to be one. Others find him by his number, and he finds them by theirs.
class StateFriendsView : public StateTeamViewBase {
public:
    Ref<Text> inspYourId;
    Ref<InputField> inspAddFriendInputField;
    Ref<LocalizedButton> inspAddFriendButton;
    Ref<UIListScroller> Friends;
    Ref<Text> Notice;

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
    void Lock(bool isLocked);
    void FetchFriends();
    void Show(const FriendsDTO& friends);
    void Remove(const std::string& player);
    void AskToRemove(const PlayerItemData& player);
};

}  // namespace vexa
