/*
 * Gives a panel and its header the sprites that the skin holds for their two colour schemes.
 * Creation, a new skin and ChangeColorScheme all go through OnSkinUpdate, which looks up the parts
 * again, switches them on or off and then dresses them. The sprites are picked from two tables of
 * member pointers, with the scheme as the index.
 */
#include "core/widgets/skins/SkinnablePanel.h"

#include "engine/ui/Image.h"

namespace vexa {

static RegisterComponent<SkinnablePanel> registered("SkinnablePanel");

using PanelSprite = std::string UIPanelSkin::*;

// Both lists are in the order of UIColorScheme. They end before white and yellow, which have no sprites.
static constexpr PanelSprite PanelSprites[] = {&UIPanelSkin::Dark,  &UIPanelSkin::Light, &UIPanelSkin::Blue,
                                               &UIPanelSkin::Red,   &UIPanelSkin::Green, &UIPanelSkin::Orange,
                                               &UIPanelSkin::Purple};
static constexpr PanelSprite HeaderSprites[] = {
    &UIPanelSkin::DarkHeader,  &UIPanelSkin::LightHeader,  &UIPanelSkin::BlueHeader,  &UIPanelSkin::RedHeader,
    &UIPanelSkin::GreenHeader, &UIPanelSkin::OrangeHeader, &UIPanelSkin::PurpleHeader};

// With white or yellow, the image keeps the sprite that it has.
static void Dress(Image* image, std::span<const PanelSprite> sprites, UIColorScheme scheme, const UIPanelSkin& skin) {
    // A scheme with the value 2 picks Blue or BlueHeader. The tables end at index 6, so 7 and
    // above leave the image alone.
    const auto index = static_cast<std::size_t>(scheme);
    if (image && index < sprites.size()) image->Sprite = skin.*sprites[index];
}

void SkinnablePanel::OnCreated() { OnSkinUpdate(); }

void SkinnablePanel::OnSkinUpdate() {
    const Object* header = Owner().Find("Header");
    // The icon is looked for only under the header, so a panel without a header has neither.
    const Object* icon = header ? header->Find("Icon Header") : nullptr;
    _image = Owner().Get<Image>();
    _header = header ? header->Get<Image>() : nullptr;
    _headerIcon = icon ? icon->Get<Image>() : nullptr;
    if (_header) _header->Owner().SetActive(EnableHeader);
    // The icon needs both switches: EnableHeaderIcon alone doesn't activate it while the header is
    // off.
    if (_headerIcon) _headerIcon->Owner().SetActive(EnableHeader && EnableHeaderIcon);
    const auto& skin = LoadAsset<UIPanelSkin>(SkinData);
    Dress(_image, PanelSprites, PanelColorScheme, skin);
    Dress(_header, HeaderSprites, HeaderColorScheme, skin);
}

void SkinnablePanel::ChangeColorScheme(UIColorScheme panel, UIColorScheme header, bool showHeader,
                                       bool showHeaderIcon) {
    // The fields are set first because OnSkinUpdate reads its choices from them.
    PanelColorScheme = panel;
    HeaderColorScheme = header;
    EnableHeader = showHeader;
    EnableHeaderIcon = showHeaderIcon;
    OnSkinUpdate();
}

}  // namespace vexa
