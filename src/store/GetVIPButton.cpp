/*
 * Checks each frame whether the player is a VIP, so the button goes away without any event from
 * the shop. Without PlayerData it stays hidden too.
 */
#include "store/GetVIPButton.h"

#include "engine/scene/Call.h"
#include "player/record/PlayerData.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"

namespace vexa {

static const RegisterComponent<GetVIPButton> registered("GetVIPButton");
static const RegisterCall<&GetVIPButton::OnButtonClicked> opens("GetVIPButton.Open");

void GetVIPButton::CheckButtonVisibility() { Button->SetActive(PlayerData::Self && !PlayerData::Self->Profile.IsVIP); }

void GetVIPButton::OnButtonClicked() { ShowStoreOffer(Purchaser::VIPProduct); }

}  // namespace vexa
