#include "menu/career/UILeagueItem.h"

#include "career/Leagues.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/base/Palette.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/career/DailyRewardTrackController.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<UILeagueItem> registered("UILeagueItem");

void UILeagueItem::SetLeagueInfo(const RacingLeague& league, std::function<void()> onChosen) {
    const bool isOpen = Leagues::IsOpen(league);
    inspLeagueName->Value = league.Name();
    inspLeagueIcon->Sprite = league.IconInCardInfo;
    inspLeagueIcon->Greyscale = !isOpen;
    Ground->Tint = isOpen ? league.LeagueColorDefault : Palette::Get("dusk");
    Ground->BottomTint = isOpen ? league.LeagueColorShadow : Palette::Get("night");
    ShowStanding(league);
    if (Leagues::CarFor(league))
        ShowCar(league);
    else
        ShowCarToCome(league);
    ShowCrate(league);
    Promise->Value = isOpen ? "" : Localization::Translate("Career/League/Promise/" + league.Id);
    Medals->Owner().SetActive(isOpen);
    if (isOpen) Medals->Initialize(league.Id);
    ShowButton(league);
    Choose->Clicked.Replace(std::move(onChosen));
}

void UILeagueItem::ShowStanding(const RacingLeague& league) {
    const bool isOpen = Leagues::IsOpen(league);
    inspPlayerRankIcon->Owner().SetActive(isOpen);
    if (isOpen)
        ShowRank(league);
    else
        ShowWayTo(league);
}

// In an open league, the bar leads to the next rank. At the last rank it is full.
void UILeagueItem::ShowRank(const RacingLeague& league) {
    const Leagues::Standing standing = Leagues::StandingIn(league);
    const bool isLastRank = standing.Rank + 1 >= static_cast<int>(RankIcons.size());
    inspPlayerRankIcon->Sprite = RankIcons.at(static_cast<std::size_t>(standing.Rank));
    Meaning->Value = Localization::Translate("Career/League/Won");
    ShowBar(true);
    if (isLastRank) {
        inspLeagueProgressBarFill->FillAmount = 1;
        Progress->Value = ToMoneyFormat(standing.Trophies) + " " + TextIcons::Trophy;
    } else {
        FillBar(standing.Trophies, standing.NextRankAt);
    }
}

// While a league is closed, the bar leads to the trophies that open it. Without such a number there is no bar.
void UILeagueItem::ShowWayTo(const RacingLeague& league) {
    const int goal = league.UnlockTrophyRequirement;
    ShowBar(goal > 0);
    Meaning->Value = goal > 0 ? Localization::Translate("Career/League/Yours") : "";
    if (goal > 0) FillBar(PlayerData::Self->Progression.CareerTrophies, goal);
}

void UILeagueItem::ShowBar(bool on) {
    Object* bar = inspLeagueProgressBarFill->Owner().Parent()->Parent();  // the fill lies at "Bar/Fills/Fill"
    bar->SetActive(on);
}

void UILeagueItem::FillBar(int trophies, int goal) {
    inspLeagueProgressBarFill->FillAmount = Clamp01(static_cast<float>(trophies) / static_cast<float>(goal));
    Progress->Value = ToMoneyFormat(trophies) + " / " + ToMoneyFormat(goal) + " " + TextIcons::Trophy;
}

void UILeagueItem::ShowCar(const RacingLeague& league) {
    const auto car = Leagues::CarFor(league);
    Car->Greyscale = false;
    Car->Sprite = car->Picture();
    CarName->Value = car->BaseData()->Name() + "  <color=#FFC933>" + Localization::Translate("General/Terms/Level") +
                     " " + std::to_string(car->StatLevel);
}

// For a player who has no car in this league: shows the car that waits for him.
void UILeagueItem::ShowCarToCome(const RacingLeague& league) {
    Car->Sprite = league.DefaultLeagueBuild.Car->BaseData()->CardIcon;
    Car->Greyscale = true;
    const std::size_t cars = league.CarsInLeague ? league.CarsInLeague->CarList.size() : 0;
    CarName->Value = cars > 0 ? ToCountFormat(static_cast<int>(cars), "Career/League/Cars") : "";
}

// The first crate of a league is the kit. It waits until the player opens it, which he can as soon as the league is
// open. A later crate is never opened: it names one of the player's cars, and when he wins a cup in that car, he gets
// some of that car's cards at once. A few hours later there is a new crate.
void UILeagueItem::ShowCrate(const RacingLeague& league) {
    const bool isOpen = Leagues::IsOpen(league);
    // An open league always shows a crate: the one that can be had now, or the one that comes next. A closed league
    // shows its kit, if it has one.
    const bool isShown = isOpen || league.LeagueUnlockChest;
    CrateIcon->Owner().SetActive(isShown);
    Crate->Owner().SetActive(isShown);
    CrateIcon->Sprite = league.LeagueChestIcon;
    const bool isKit = !isOpen || Leagues::HasKit(league);
    const bool hasLaterCrate = !Leagues::CrateCar(league).empty();
    const bool canBeHad = isKit ? isOpen : hasLaterCrate;
    CrateIcon->Greyscale = !canBeHad;
    if (isKit) {
        // For a player who has a car in this league already, the kit holds only cards.
        const bool holdsOnlyCards = Leagues::CarFor(league) != nullptr;
        Crate->Value = Localization::Translate(holdsOnlyCards ? "Career/League/Kit Cards" : "Career/League/Kit");
    } else if (hasLaterCrate) {
        Crate->Value = Leagues::CrateGoal(league);
    } else {  // the next crate hasn't come yet
        Crate->Value = Localization::Translate("General/Terms/New") + "\n" +
                       TimeUtils::GetDuration(TimeUtils::RemainingTime(Leagues::NextCrate(league)));
    }
}

void UILeagueItem::ShowButton(const RacingLeague& league) {
    const auto show = [this](const char* term, ButtonColorScheme color) {
        Choose->SetLocalizedText(Localization::Translate(term));
        Choose->ChangeColor(color);
    };
    const bool opensWithTrophies = league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked;
    const bool isHere = &league == &Leagues::OfActiveCar();
    if (!Leagues::IsOpen(league))
        show(opensWithTrophies ? "Career/League/Locked" : "Career/League/Coming Soon", ButtonColorScheme::Disabled);
    else if (Leagues::HasKit(league))
        show("Career/League/Open Kit", ButtonColorScheme::Warning);
    else if (isHere)
        show("Career/League/Here", ButtonColorScheme::Default);
    else
        show("Career/League/Race Here", ButtonColorScheme::Confirm);
}

}  // namespace vexa
