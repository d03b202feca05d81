#include "garage/CosmeticItem.h"

#include "engine/base/Palette.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static const RegisterComponent<CosmeticItem> registered("CosmeticItem");

void CosmeticItem::Show(Sprite picture, Color tint, Color ground) {
    inspIcon->Sprite = std::move(picture);
    inspIcon->Tint = tint;
    inspRarity->Tint = ground;
    inspAmount->Owner().SetActive(false);
    LockMask->SetActive(false);
    Worn->SetActive(false);
    if (auto* button = Owner().Get<Button>()) button->Interactable = false;
}

void CosmeticItem::OnCreation(const std::string& id) {
    const CardAssetData* card = MasterCatalog::FindCard(id);
    if (!card) return;
    // A factory paint has no picture of its own: a white disc is tinted.
    const ColorAssetData* color = MasterCatalog::CustomizationCatalog().FindColor(id);
    const Color untinted{};
    Show(card->CardIcon, color && color->IsFactory ? PaintInSun(color->Color) : untinted, card->Rarity->Color);
}

void CosmeticItem::OnCreation(const std::string& id, int amount, bool isWorn, std::function<void()> onSelect) {
    OnCreation(id);
    inspAmount->Owner().SetActive(amount > 0);
    inspAmount->Value = std::to_string(amount);
    LockMask->SetActive(amount <= 0 && !isWorn);
    Worn->SetActive(isWorn);
    if (auto* button = Owner().Get<Button>()) {
        button->Interactable = true;
        button->Clicked.Replace(std::move(onSelect));
    }
}

// The paint or skin that a car came with costs no cards. So it is never locked, and shows no rarity.
void CosmeticItem::OnCreationFree(const std::string& id, bool isWorn, std::function<void()> onSelect) {
    constexpr int noCards = 0;
    OnCreation(id, noCards, isWorn, std::move(onSelect));
    inspRarity->Tint = Palette::Get("cream");
    LockMask->SetActive(false);
}

}  // namespace vexa
