#include "garage/CosmeticItem.h"

#include "engine/base/Palette.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static const RegisterComponent<CosmeticItem> registered("CosmeticItem");

void CosmeticItem::OnCreation(const std::string& paramId) {
    const CardAssetData* card = MasterCatalog::FindCard(paramId);
    inspIcon->Sprite = card ? card->CardIcon : "";
    inspIcon->Tint = Color{};
    inspRarity->Tint = card ? card->Rarity->Color : Palette::Get("cream");  // a car's own
    inspAmount->Owner().SetActive(false);
    LockMask->SetActive(false);
    Worn->SetActive(false);
    if (auto* button = Owner().Get<Button>()) button->Interactable = false;
}

void CosmeticItem::ShowColor(Color color) {
    inspIcon->Sprite = "round";
    inspIcon->Tint = color;
}

void CosmeticItem::OnCreation(const std::string& paramId, int amount, bool isWorn, std::function<void()> onSelect) {
    OnCreation(paramId);
    inspAmount->Owner().SetActive(amount > 0);
    inspAmount->Value = std::to_string(amount);
    LockMask->SetActive(amount <= 0 && !isWorn);
    Worn->SetActive(isWorn);
    if (auto* button = Owner().Get<Button>()) {
        button->Interactable = true;
        button->Clicked.Replace(std::move(onSelect));
    }
}

}  // namespace vexa
