#include "core/widgets/skins/SkinnablePanel.h"

#include "engine/ui/Image.h"

namespace vexa {

static RegisterComponent<SkinnablePanel> registered("SkinnablePanel");

// PanelSprites and HeaderSprites list the sprites in the order of UIColorScheme.
static std::span<std::string UIPanelSkin::* const> PanelSprites() {
    using Skin = UIPanelSkin;
    static constexpr std::string Skin::* sprites[] = {&Skin::Dark,  &Skin::Light,  &Skin::Blue,  &Skin::Red,
                                                      &Skin::Green, &Skin::Orange, &Skin::Purple};
    return sprites;
}

static std::span<std::string UIPanelSkin::* const> HeaderSprites() {
    using Skin = UIPanelSkin;
    static constexpr std::string Skin::* sprites[] = {&Skin::DarkHeader,  &Skin::LightHeader, &Skin::BlueHeader,
                                                      &Skin::RedHeader,   &Skin::GreenHeader, &Skin::OrangeHeader,
                                                      &Skin::PurpleHeader};
    return sprites;
}

// White and yellow have no sprites of their own: the picture stays.
static void Dress(Image* image, std::span<std::string UIPanelSkin::* const> sprites, UIColorScheme scheme,
                  const UIPanelSkin& skin) {
    const auto index = static_cast<std::size_t>(scheme);
    if (image && index < sprites.size()) image->Sprite = skin.*sprites[index];
}

void SkinnablePanel::OnCreated() { OnSkinUpdate(); }

void SkinnablePanel::OnSkinUpdate() {
    const Object* header = Owner().Find("Header");
    const Object* icon = header ? header->Find("Icon Header") : nullptr;
    _image = Owner().Get<Image>();
    _header = header ? header->Get<Image>() : nullptr;
    _headerIcon = icon ? icon->Get<Image>() : nullptr;
    if (_header) _header->Owner().SetActive(EnableHeader);
    if (_headerIcon) _headerIcon->Owner().SetActive(EnableHeader && EnableHeaderIcon);
    const auto& skin = LoadAsset<UIPanelSkin>(SkinData);
    Dress(_image, PanelSprites(), PanelColorScheme, skin);
    Dress(_header, HeaderSprites(), HeaderColorScheme, skin);
}

void SkinnablePanel::ChangeColorScheme(UIColorScheme panel, UIColorScheme header, bool showHeader,
                                       bool showHeaderIcon) {
    PanelColorScheme = panel;
    HeaderColorScheme = header;
    EnableHeader = showHeader;
    EnableHeaderIcon = showHeaderIcon;
    OnSkinUpdate();
}

}  // namespace vexa
