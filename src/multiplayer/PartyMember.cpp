#include "multiplayer/PartyMember.h"

#include "core/popups/PopupConfirmation.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "protocol/relay/RoomWords.h"
#include "relay/session/GameHelper.h"

namespace vexa {

static const RegisterComponent<PartyMember> registered("PartyMember");
static const RegisterCall<&PartyMember::SendAway> sendsAway("PartyMember.SendAway");

void PartyMember::Show(const relay::Player& member, bool maySendAway) {
    _id = member.ID;
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    Avatar->Sprite = sprites.GetPlayerAvatar(member.ClientData.At("User.UserData.Avatar").AsString());
    Flag->Sprite = sprites.GetPlayerFlag(member.ClientData.At("User.CountryCode").AsString());
    Name->Value = Text::EscapeLine(member.Username());
    Trophies->Value = TextIcons::Trophy + " " + ToMoneyFormat(member.VeterancyRating());
    Ready->SetActive(member.ClientData[MemberWords::WantsToRace].AsBool());
    Kick->SetActive(maySendAway);
}

void PartyMember::SendAway() {
    PopupConfirmationContent question;
    question.ConfirmIsRed = true;
    question.Message = Localization::Translate("Menu/Friends/Remove Question", Name->Value);
    // Before the player answers, the member may leave, or a race may begin. Then this row or its Kick button is gone.
    question.ConfirmationAction = [self = Ref<PartyMember>(this)] {
        if (self && self->Kick->ActiveSelf()) relay::GameHelper::Session().KickPlayer(self->_id);
    };
    ShowPopupConfirmation(std::move(question));
}

}  // namespace vexa
