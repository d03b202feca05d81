/*
 * Fills one list row from a team, a team member, a player, an event result or a person with
 * choices. BeginRow resets the row and has to run before the rest, since the overloads write over
 * what it sets. The ghost and choice versions first run a plain player version and then correct
 * the position, title, icon or buttons. Widgets that a layout may lack are tested before they are
 * written.
 */
#include "social/list/UITeamLeaderboardItem.h"

#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "social/list/PeoplesWords.h"

namespace vexa {

static const RegisterComponent<UITeamLeaderboardItem> registered("UITeamLeaderboardItem");

// Icons in texts.
static constexpr const char *MembersIcon = "<sprite=30>", *PromoteIcon = "<sprite=29> ";

// Does nothing when the layout has no such text, so that callers needn't test for it.
static void Write(const Ref<Text>& text, std::string value) {
    if (text) text->Value = std::move(value);
}

// The role's value is the index, so the names must stand in the order of TeamRoles' values. A
// value outside the table gives "", which ShowTitle takes as no title.
static std::string RoleName(TeamRoles role) {
    static constexpr const char* names[] = {"Leader", "Admin", "Member"};
    const auto index = static_cast<std::size_t>(role);
    return index < std::size(names) ? Localization::Translate(std::string(Constants::TEAM_ROLES_PATH) + names[index])
                                    : "";
}

// LeaderboardController leaves the ids of other players empty. Without the test for an empty id,
// they would all match a player whose own id is still empty.
static bool IsMe(const std::string& id) {
    return PlayerData::Self && !id.empty() && id == PlayerData::Self->Profile.Id;
}

void UITeamLeaderboardItem::BeginRow(int position, bool highlight) {
    UICollectionItem::OnCreation();
    // Position 7 becomes "7." and 0 becomes "-". A negative position would be written as a number,
    // so the overload for choices clears it afterwards.
    Write(inspPositionText, position == 0 ? "-" : std::to_string(position) + ".");
    Write(inspAdditionalInfo, "");
    if (inspPositionIcon) inspPositionIcon->Owner().SetActive(false);
    if (inspItemBorder) inspItemBorder->Tint = highlight ? inspHighlightColor : inspDefaultColor;
    // Only the overloads for members and for choices show these buttons again, so a reused row
    // doesn't keep them from what it showed before.
    for (const Ref<Button>& button : {inspKickButton, inspPromoteDemoteButton})
        if (button) button->Owner().SetActive(false);
}

// Without a title below it, the name stands in the middle of the row.
void UITeamLeaderboardItem::ShowTitle(std::string title) {
    if (!inspTitle) return;
    Rect& name = *inspNameText->Owner().Get<Rect>();
    // Kept from the first call only. Measuring from the current position instead would shift the
    // name further each time a reused row has no title.
    if (!_nameY) _nameY = name.Position.Y;
    // With the name at 20 and a title 30 high, an empty title puts the name at 20 - 15 = 5, and
    // any other title puts it back at 20.
    name.Position.Y = *_nameY - (title.empty() ? inspTitle->Owner().Get<Rect>()->Height() / 2 : 0);
    inspTitle->Value = std::move(title);
}

// Person holds references to the record's strings, so it is built for the call and not kept. The
// icon is added after EscapeLine, which is meant for the player's own text only.
void UITeamLeaderboardItem::ShowPerson(const Person& person) {
    Write(inspNameText, Text::EscapeLine(person.Name) + (person.VIP ? TextIcons::Vip : ""));
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (inspAvatar) inspAvatar->Sprite = sprites.GetPlayerAvatar(person.Avatar);
    if (inspFlag) inspFlag->Sprite = sprites.GetPlayerFlag(person.CountryCode);
}

void UITeamLeaderboardItem::OnCreation(const TeamData& team, int position, bool showFull) {
    BeginRow(position, PlayerData::Self && !team.Id.empty() && team.Id == PlayerData::Self->TeamInfo.TeamId);
    Write(inspNameText, Text::EscapeLine(team.TeamName));
    Write(inspScore, ToTrophiesFormat(team.TeamTrophies));
    // PeoplesWords translates the descriptions of made-up teams.
    if (showFull) ShowTitle(Text::EscapeLine(PeoplesWords(team.TeamDescription)));
    Write(inspAdditionalInfo, std::to_string(team.TeamMembers.size()) + "/" +
                                  std::to_string(Constants::MAX_AMOUNT_TEAM_MEMBERS) + MembersIcon);
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (inspAvatar) inspAvatar->Sprite = sprites.GetTeamEmblem(team.TeamEmblem);
    if (inspFlag) inspFlag->Sprite = sprites.GetPlayerFlag(team.CountryCode);
}

void UITeamLeaderboardItem::OnCreation(const TeamMemberData& member, int position, bool showRole) {
    BeginRow(position, IsMe(member.Id));
    ShowPerson(Person{member.Name, member.Avatar, member.CountryCode, member.VIP});
    Write(inspScore, ToTrophiesFormat(member.Trophies));
    ShowTitle(showRole ? RoleName(member.MemberRole) : "");
    if (inspKickButton)
        inspKickButton->Owner().SetActive(member.expanded && member.PossibleActions != TeamMemberActions::NONE);
    if (!inspPromoteDemoteButton) return;
    // Kicking needs any action at all, but this button needs ALL: an expanded member with some
    // other value than NONE or ALL has the kick button alone.
    inspPromoteDemoteButton->Owner().SetActive(member.expanded && member.PossibleActions == TeamMemberActions::ALL);
    if (auto* button = dynamic_cast<LocalizedButton*>(inspPromoteDemoteButton.Get()))
        button->SetLocalizedText(member.MemberRole == TeamRoles::Admin
                                     ? Localization::Translate("Teams/Player Actions/Demote Player")
                                     : PromoteIcon + Localization::Translate("Teams/Player Actions/Promote Player"));
}

void UITeamLeaderboardItem::OnCreation(const PlayerItemData& player, int position) {
    OnCreation(player, position, ToTrophiesFormat(player.Trophies));
}

void UITeamLeaderboardItem::OnCreation(const PlayerItemData& player, int position, std::string score) {
    BeginRow(position, IsMe(player.Id));
    ShowPerson(Person{player.Name, player.Avatar, player.CountryCode, player.VIP});
    Write(inspScore, std::move(score));
    ShowTitle(Text::EscapeLine(player.TeamName));
}

void UITeamLeaderboardItem::OnCreation(const GhostPlayerItemData& ghost, int position) {
    const bool hasLap = ghost.Time > 0;
    OnCreation(ghost, position, hasLap ? ToLapTimeFormat(ghost.Time) : Localization::Translate("General/Terms/DNS"));
    // The player overload has already written a number. Position 4 with a lap stays "4.", but with
    // a Time of 0 it becomes "-", beside the DNS in place of the score.
    Write(inspPositionText, hasLap ? std::to_string(position) + "." : "-");
    if (!hasLap || !inspPositionIcon) return;
    // BeginRow has hidden the icon, so it must be switched on here.
    inspPositionIcon->Owner().SetActive(true);
    inspPositionIcon->Sprite =
        MasterCatalog::GetEventPlacementIconByPosition(static_cast<float>(ghost.EventPlacement), ghost.PoolSize);
}

void UITeamLeaderboardItem::OnCreation(const PlayerChoiceData& player, int position) {
    // The cast picks the overload for plain players. Without it, this overload would fit best and
    // call itself forever.
    OnCreation(static_cast<const PlayerItemData&>(player), position);
    // Invitations and requests stand above the people, who count from 1.
    const bool hasNumber = position >= 1;
    if (!hasNumber) Write(inspPositionText, "");
    ShowTitle(player.Note);
    // The choices take the places of the two buttons that a team's members have.
    const auto offer = [](const Ref<Button>& button, const PlayerChoiceData::Choice& choice) {
        // An empty label means that there is no such choice, and hides its button.
        button->Owner().SetActive(!choice.Label.empty());
        if (auto* labelled = dynamic_cast<LocalizedButton*>(button.Get()))
            labelled->SetLocalizedText(Localization::Translate(choice.Label));
        // Replaced, not added, so that a reused row doesn't also carry out the choice of the
        // person it showed before.
        button->Clicked.Replace(choice.Do);
    };
    offer(inspPromoteDemoteButton, player.Yes);
    offer(inspKickButton, player.No);
}

}  // namespace vexa
