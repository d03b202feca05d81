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
    Object& bar = *inspLeagueProgressBarFill->Owner().Parent()->Parent();
    const bool isOpen = Leagues::IsOpen(league);
    // The bar leads to the next rank, or to the league itself while that is closed.
    const auto [rank, trophies, next] =
        isOpen ? Leagues::StandingIn(league)
               : Leagues::Standing{.Trophies = PlayerData::Self->Progression.CareerTrophies,
                                   .NextRankAt = league.UnlockTrophyRequirement};
    const bool hasGoal = next > 0;  // a league that no trophies open has none
    bar.SetActive(hasGoal);
    Meaning->Value = hasGoal ? Localization::Translate(isOpen ? "Career/League/Won" : "Career/League/Yours") : "";
    const bool isAtTop = isOpen && rank + 1 >= static_cast<int>(RankIcons.size());  // there `next` is out of reach
    inspPlayerRankIcon->Owner().SetActive(isOpen);
    if (isOpen) inspPlayerRankIcon->Sprite = RankIcons.at(static_cast<std::size_t>(rank));
    inspLeagueProgressBarFill->FillAmount =
        isAtTop ? 1 : Clamp01(static_cast<float>(trophies) / static_cast<float>(std::max(1, next)));
    Progress->Value = ToMoneyFormat(trophies) + (isAtTop ? "" : " / " + ToMoneyFormat(next)) + " " + TextIcons::Trophy;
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

// The first crate of a league is the kit, which a player has until he opens it. Later ones each have cards for one car,
// and the next comes after some hours.
void UILeagueItem::ShowCrate(const RacingLeague& league) {
    const bool hasCrate = Leagues::IsOpen(league) || league.LeagueUnlockChest;
    CrateIcon->Owner().SetActive(hasCrate);
    Crate->Owner().SetActive(hasCrate);
    CrateIcon->Sprite = league.LeagueChestIcon;
    const std::string car = Leagues::CrateCar(league);
    CrateIcon->Greyscale = car.empty();
    if (!Leagues::IsOpen(league) || Leagues::HasKit(league)) {
        Crate->Value =
            Localization::Translate(Leagues::CarFor(league) ? "Career/League/Kit Cards" : "Career/League/Kit");
        return;
    }
    if (!car.empty())
        Crate->Value = Leagues::CrateGoal(league);
    else
        Crate->Value = Localization::Translate("General/Terms/New") + "\n" +
                       TimeUtils::GetDuration(TimeUtils::RemainingTime(Leagues::NextCrate(league)));
}

void UILeagueItem::ShowButton(const RacingLeague& league) {
    const bool isOpen = Leagues::IsOpen(league), isHere = &league == &Leagues::OfActiveCar();
    const bool opensWithTrophies = league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked;
    const char* whyClosed = opensWithTrophies ? "Career/League/Locked" : "Career/League/Coming Soon";
    const char* term = !isOpen                   ? whyClosed
                       : Leagues::HasKit(league) ? "Career/League/Open Kit"
                       : isHere                  ? "Career/League/Here"
                                                 : "Career/League/Race Here";
    Choose->SetLocalizedText(Localization::Translate(term));
    Choose->ChangeColor(!isOpen                   ? ButtonColorScheme::Disabled
                        : Leagues::HasKit(league) ? ButtonColorScheme::Warning
                        : isHere                  ? ButtonColorScheme::Default
                                                  : ButtonColorScheme::Confirm);
}

}  // namespace vexa
