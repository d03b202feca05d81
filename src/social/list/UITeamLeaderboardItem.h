#pragma once

#include <optional>

#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "social/list/TeamData.h"

namespace vexa {

// The row of every list of teams and players. Positions count from 1. In most rows, position 0 is shown as "-".
class UITeamLeaderboardItem : public UICollectionItem {
public:
    Ref<Text> inspPositionText;
    Ref<Image> inspPositionIcon;
    Ref<Text> inspNameText, inspTitle, inspScore;
    Ref<Text> inspAdditionalInfo;  // how many members a team has
    Ref<Image> inspAvatar, inspFlag, inspItemBorder;
    Color inspDefaultColor, inspHighlightColor;
    // Below a member's row, seen when it is expanded.
    Ref<Button> inspKickButton, inspPromoteDemoteButton;

    using UICollectionItem::OnCreation;
    // With `showFull` the team's description stands below its name.
    void OnCreation(const TeamData& team, int position, bool showFull);
    void OnCreation(const TeamMemberData& member, int position, bool showRole);
    void OnCreation(const PlayerItemData& player, int position);
    // Shows something else than trophies, such as an event's points.
    void OnCreation(const PlayerItemData& player, int position, std::string score);
    void OnCreation(const GhostPlayerItemData& ghost, int position);  // with the player's best lap in an event
    // Here a position below 1 isn't shown at all, not even as "-". Invitations and requests have such positions: they
    // stand above the friends or members, who count from 1.
    void OnCreation(const PlayerChoiceData& player, int position);

    static void Describe(auto& type) {
        using U = UITeamLeaderboardItem;
        type.Field("inspPositionText", &U::inspPositionText);
        type.Field("inspPositionIcon", &U::inspPositionIcon);
        type.Field("inspNameText", &U::inspNameText);
        type.Field("inspTitle", &U::inspTitle);
        type.Field("inspAdditionalInfo", &U::inspAdditionalInfo);
        type.Field("inspScore", &U::inspScore);
        type.Field("inspAvatar", &U::inspAvatar);
        type.Field("inspFlag", &U::inspFlag);
        type.Field("inspItemBorder", &U::inspItemBorder);
        type.Field("inspDefaultColor", &U::inspDefaultColor);
        type.Field("inspHighlightColor", &U::inspHighlightColor);
        type.Field("inspKickButton", &U::inspKickButton);
        type.Field("inspPromoteDemoteButton", &U::inspPromoteDemoteButton);
    }

private:
    struct Person {
        const std::string &Name, &Avatar, &CountryCode;
        bool VIP;
    };
    void ShowPerson(const Person& person);
    // Shows what every row has, and hides what only some have.
    void BeginRow(int position, bool highlight);
    // Shows the title as a second line below the name. When it is empty, the name stands in the middle of the row.
    void ShowTitle(std::string title);

    std::optional<float> _nameY;  // the name's Position.Y when a title stands below it
};

}  // namespace vexa
