/*
 * Gives a panel and its header their looks from two separate colour choices. UIPanelSkin adds
 * header sprites to the panel sprites of UISkinData, and its Describe ties them to the names by
 * which a record is read. SkinnablePanel holds the name of a skin and one scheme each for panel
 * and header.
 */
#pragma once

#include "core/widgets/skins/UISkinData.h"

namespace engine {
class Image;
}

namespace vexa {

// The sprites of a panel in each colour, and those of its header.
struct UIPanelSkin : UISkinData {
    // UIColorScheme also has White and Yellow, but neither this struct nor its base has a sprite
    // for them.
    std::string DarkHeader, LightHeader, BlueHeader, RedHeader, GreenHeader, OrangeHeader, PurpleHeader;

    static void Describe(auto& type) {
        // Without this call the panel's own sprites, Dark to Purple, would be missing from the
        // description.
        UISkinData::Describe(type);
        type.Field("DarkHeader", &UIPanelSkin::DarkHeader);
        type.Field("LightHeader", &UIPanelSkin::LightHeader);
        type.Field("BlueHeader", &UIPanelSkin::BlueHeader);
        type.Field("RedHeader", &UIPanelSkin::RedHeader);
        type.Field("GreenHeader", &UIPanelSkin::GreenHeader);
        type.Field("OrangeHeader", &UIPanelSkin::OrangeHeader);
        type.Field("PurpleHeader", &UIPanelSkin::PurpleHeader);
    }
};

// A panel with an optional header, coloured by its skin.
class SkinnablePanel : public Component, public ISkinnable {
public:
    // In the form that LoadAsset takes: a path below content/ without ".json".
    std::string SkinData = "skins/panel";
    UIColorScheme PanelColorScheme = UIColorScheme::Light;
    UIColorScheme HeaderColorScheme = UIColorScheme::Blue;
    bool EnableHeaderIcon = false;
    bool EnableHeader = true;

    void OnCreated() override;
    void OnSkinUpdate() override;
    void ChangeColorScheme(UIColorScheme panel, UIColorScheme header, bool showHeader, bool showHeaderIcon);

    static void Describe(auto& type) {
        type.Field("SkinData", &SkinnablePanel::SkinData);
        type.Field("PanelColorScheme", &SkinnablePanel::PanelColorScheme);
        type.Field("HeaderColorScheme", &SkinnablePanel::HeaderColorScheme);
        type.Field("EnableHeaderIcon", &SkinnablePanel::EnableHeaderIcon);
        type.Field("EnableHeader", &SkinnablePanel::EnableHeader);
    }

private:
    Ref<Image> _image, _header, _headerIcon;
};

}  // namespace vexa
