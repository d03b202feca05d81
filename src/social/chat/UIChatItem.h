#pragma once

#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "social/chat/ChatMessageData.h"

namespace vexa {

// The row of a line in the chat. A note that somebody came or went shows its text only.
class UIChatItem : public UICollectionItem {
public:
    Ref<Text> inspName, inspTitle, inspMessage;  // the title is the writer's role in the team
    Ref<Image> inspAvatar, inspFlag, inspGround;
    Color inspDefaultColor, inspOwnColor;  // of inspGround: for the lines of others, and for the player's own

    using UICollectionItem::OnCreation;
    void OnCreation(const ChatMessageData& line, bool isMine);

    static void Describe(auto& type) {
        type.Field("inspName", &UIChatItem::inspName);
        type.Field("inspTitle", &UIChatItem::inspTitle);
        type.Field("inspMessage", &UIChatItem::inspMessage);
        type.Field("inspAvatar", &UIChatItem::inspAvatar);
        type.Field("inspFlag", &UIChatItem::inspFlag);
        type.Field("inspGround", &UIChatItem::inspGround);
        type.Field("inspDefaultColor", &UIChatItem::inspDefaultColor);
        type.Field("inspOwnColor", &UIChatItem::inspOwnColor);
    }
};

}  // namespace vexa
