#pragma once

#include "core/widgets/LocalizedButton.h"
#include "engine/ui/text/InputField.h"
#include "social/team/StateTeamViewBase.h"

namespace vexa {

// The number by which others find the player, and a field for theirs.
class StateFriendsView : public StateTeamViewBase {
public:
    Ref<Text> inspYourId;
    Ref<InputField> inspAddFriendInputField;
    Ref<LocalizedButton> inspAddFriendButton;

    void OnStateActivated() override;
    void OnAddFriendClicked();

    static void Describe(auto& type) {
        StateTeamViewBase::Describe(type);
        type.Field("inspYourId", &StateFriendsView::inspYourId);
        type.Field("inspAddFriendInputField", &StateFriendsView::inspAddFriendInputField);
        type.Field("inspAddFriendButton", &StateFriendsView::inspAddFriendButton);
    }

private:
    void SendFriendInvite(int friendId);
    void Lock(bool isLocked);
};

}  // namespace vexa
