/*
 * Fills a chat row from one line of the chat. The message text is set for both kinds of line; the
 * writer's details and the ground's color only for a real message.
 */
#include "social/chat/UIChatItem.h"

#include "core/values/Constants.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "social/list/PeoplesWords.h"

namespace vexa {

static const RegisterComponent<UIChatItem> registered("UIChatItem");

void UIChatItem::OnCreation(const ChatMessageData& line, bool isMine) {
    UICollectionItem::OnCreation();
    inspMessage->Value = Text::EscapeLine(PeoplesWords(line.Message));  // translates what made-up people write
    if (line.IsEvent) return;  // a member came or went: that row has only the text
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    // The icon is added after the escaping, so EscapeLine never sees it and changes only the name.
    inspName->Value = Text::EscapeLine(line.Name) + (line.VIP ? TextIcons::Vip : "");
    inspTitle->Value = Localization::Translate(std::string(Constants::TEAM_ROLES_PATH) + line.Title);
    inspAvatar->Sprite = sprites.GetPlayerAvatar(line.Avatar);
    inspFlag->Sprite = sprites.GetPlayerFlag(line.CountryCode);
    inspGround->Tint = isMine ? inspOwnColor : inspDefaultColor;
}

}  // namespace vexa
