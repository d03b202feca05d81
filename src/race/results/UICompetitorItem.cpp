#include "race/results/UICompetitorItem.h"

#include "career/OpponentData.h"
#include "career/RaceSettlement.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"
#include "engine/base/Palette.h"
#include "engine/ui/CanvasGroup.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterComponent<UICompetitorItem> registered("UICompetitorItem");

// A row shows the driver's place (InspPositionLabel), his name, his time, and two numbers:
// - the trophies of his car or of this cup (InspRacePointsLabel); in hot laps, his best lap
// - how many trophies he has gained (InspPointsAddLabel)
// Each list has its own template for a row, which may lack some of these labels.

static constexpr float Beside = -1400;  // a row slides in from here, far to the left of its place

static void Write(const Ref<Text>& text, std::string value) {
    if (text) text->Value = std::move(value);
}

void UICompetitorItem::ShowDriver(const CompetitorData& driver, bool highlightItem) {
    std::string name = Text::EscapeLine(driver.Name);
    if (driver.VIP) name += TextIcons::Vip;
    const std::string clan = driver.Clan.empty() ? "" : "<color=#FFE27D>" + Text::EscapeLine(driver.Clan);
    // The clan stands below the name, or behind the car in rows that have a line for the car.
    if (!clan.empty() && !InspPlayerCarLabel) name += "\n<size=75%>" + clan;
    Write(InspPlayerNameLabel, name);
    Write(InspPlayerCarLabel, driver.CarName + (clan.empty() ? "" : "  " + clan));
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (InspPlayerAvatar) InspPlayerAvatar->Sprite = sprites.GetPlayerAvatar(driver.Avatar);
    if (InspPlayerFlag) InspPlayerFlag->Sprite = sprites.GetPlayerFlag(driver.CountryCode);
    if (inspItemBorder) inspItemBorder->Tint = highlightItem ? inspHighlightBorderColor : inspDefaultBorderColor;
}

void UICompetitorItem::ShowPlace(int position) { Write(InspPositionLabel, std::to_string(position + 1) + "."); }

void UICompetitorItem::ShowTrophies() {
    const bool areWonInCup = _showsCupTrophies && _currentTrophies > 0;
    Write(InspRacePointsLabel, (areWonInCup ? "+" : "") + ToTrophiesFormat(_currentTrophies));
}

void UICompetitorItem::ShowGain(int trophies) {
    if (!InspPointsAddLabel) return;
    const bool isLoss = trophies < 0;
    InspPointsAddLabel->Value = (isLoss ? "" : "+") + std::to_string(trophies);
    InspPointsAddLabel->Tint = Palette::Get(isLoss ? "red-light" : "green-light");
}

// Before a race: shows the trophies of the driver's car.
void UICompetitorItem::OnCreation(const CupCompetitorData& competitor, int cupPosition, bool highlightItem) {
    ShowDriver(competitor, highlightItem);
    _currentTrophies = competitor.CarTrophies;
    _showsCupTrophies = false;
    ShowTrophies();
    // Before a cup's first race nobody has a place. Before the later races, ShowStanding shows everybody's.
    const bool hasPlace = competitor.CupTrophies != 0;
    if (hasPlace)
        ShowPlace(cupPosition);
    else
        Write(InspPositionLabel, "-");
    Write(InspPointsAddLabel, "");
}

void UICompetitorItem::ShowStanding(const CupCompetitorData& competitor, int cupPosition, bool highlightItem) {
    OnCreation(competitor, cupPosition, highlightItem);
    ShowPlace(cupPosition);
    // Below the trophies of his car stand those that he has won in this cup, as "Cup: +15".
    if (InspRacePointsLabel) InspRacePointsLabel->GetRect().Position.Y = 9;  // moves up to make room for them
    ShowGain(competitor.CupTrophies);
    if (InspPointsAddLabel)
        InspPointsAddLabel->Value = Localization::Translate("Race/Line Up/This Cup", InspPointsAddLabel->Value);
}

// After a race: in a cup, shows the trophies that the driver has won in it.
void UICompetitorItem::OnCreation(const CupCompetitorData& competitor, RaceResultType leaderboardType, int position,
                                  int trophyGain, bool highlightItem) {
    ShowDriver(competitor, highlightItem);
    if (position == RaceSettlement::NoPlace)
        Write(InspPositionLabel, "-");
    else
        ShowPlace(position);
    if (leaderboardType == RaceResultType::HotlapEvent) return;  // hot laps bring no trophies

    const bool isOnline = leaderboardType == RaceResultType::MultiplayerResult;
    // Online there is no cup, and CupTrophies holds all trophies that the driver's car had before the race.
    _currentTrophies = competitor.CupTrophies;
    _showsCupTrophies = !isOnline;
    _pointsAdd = isOnline ? trophyGain : competitor.TrophyGain;  // so far, all callers pass the same number for both
    ShowTrophies();
    if (leaderboardType == RaceResultType::CupStandings) {
        Write(InspPointsAddLabel, "");
        return;
    }
    ShowGain(_pointsAdd);
    const bool hasNoneFromCup = _showsCupTrophies && _currentTrophies == 0;
    if (hasNoneFromCup) Write(InspRacePointsLabel, "");  // a 0 would look as if his car had lost all its trophies
}

void UICompetitorItem::ShowTime(float seconds, float winnersTime) {
    const bool isWinner = winnersTime == 0;  // `winnersTime` is 0 in the winner's own row
    const bool hasFinished = seconds < CompetitorData::NotFinished;
    const bool hasTime = seconds > 0;
    const bool isGapSensible = seconds >= winnersTime;  // a gap below 0 isn't shown
    std::string text;
    if (!hasFinished)
        text = Localization::Translate("Race/Online/Not Home");
    else if (hasTime && isGapSensible)
        text = isWinner ? ToLapTimeFormat(seconds) : "+" + ToDecimalFormat(seconds - winnersTime, 2);
    Write(InspRaceTimeLabel, text);
}

void UICompetitorItem::ShowWithoutTime(RaceEnd end) {
    static constexpr const char* Terms[] = {"", "Still Racing", "Not Home", "Left"};  // by RaceEnd
    // A driver who isn't home when the race ends has his place. One who still races, or has left, has none.
    const bool hasPlaceAndGain = end == RaceEnd::NotHome;
    if (!hasPlaceAndGain) {
        Write(InspPositionLabel, "-");
        Write(InspPointsAddLabel, "");
    }
    Write(InspRaceTimeLabel,
          Localization::Translate(std::string("Race/Online/") + Terms[static_cast<std::size_t>(end)]));
}

// In hot laps, before and after the race: shows the driver's best lap. Before an online race: shows only the driver.
void UICompetitorItem::OnCreation(const OpponentData& opponent, RaceResultType raceType, int position,
                                  bool highlightItem) {
    ShowDriver(CompetitorData(opponent), highlightItem);
    const bool hasPlace = position > 0;  // here it counts from 1
    Write(InspPositionLabel, hasPlace ? std::to_string(position) + "." : "-");
    if (raceType != RaceResultType::HotlapEvent) return;

    if (InspPlayerCarLabel) InspPlayerCarLabel->Owner().SetActive(true);
    const bool hasLap = opponent.Time > 0;
    Write(InspRacePointsLabel,
          hasLap ? ToLapTimeFormat(opponent.Time) : Localization::Translate("Race/Line Up/No Time"));
    Write(InspPointsAddLabel, "");
    if (!InspPositionSprite) return;
    InspPositionSprite->Owner().SetActive(true);
    InspPositionSprite->Sprite =
        MasterCatalog::GetEventPlacementIconByPosition(static_cast<float>(opponent.EventPosition), opponent.PoolSize);
}

void UICompetitorItem::RunProjectedCupTrophiesProgression(float projectionTime) {
    const int from = _currentTrophies, gain = _pointsAdd;
    Tween::Count(from, from + gain, projectionTime, [this](std::int64_t value) {
        _currentTrophies = static_cast<int>(value);
        ShowTrophies();
    }).SetTarget(this);
    Tween::Count(gain, 0, projectionTime, [this](std::int64_t value) {
        _pointsAdd = static_cast<int>(value);
        if (_pointsAdd != 0)
            ShowGain(_pointsAdd);
        else
            Write(InspPointsAddLabel, "");
    }).SetTarget(this);
    if (InspRacePointsLabel)
        PunchScale(InspRacePointsLabel->Owner(), Vector3::One * 0.1f, 0.07f)
            .SetLoops(static_cast<int>(projectionTime * 10));
}

void UICompetitorItem::Show(float delay) {
    Fade(*_canvasGroup, 1, 0.3f).SetDelay(delay);
    MoveX(*MovingPart, 0, 0.3f).From(Beside).SetEase(Ease::OutExpo).SetDelay(delay);
}

void UICompetitorItem::Hide(float delay) {
    if (delay <= 0)
        _canvasGroup->Alpha = 0;
    else
        Fade(*_canvasGroup, 0, 0.3f).SetDelay(delay);
}

Tween UICompetitorItem::Flip(bool toVisible, float delay) {
    return Scale(MovingPart->Owner(), {1, toVisible ? 1.0f : 0.0f, 1}, 0.1f)
        .SetEase(toVisible ? Ease::OutExpo : Ease::InExpo)
        .SetDelay(delay);
}

void UICompetitorItem::EndMotion() {
    Tween::KillAll(this, Tween::ToTheEnd);
    Tween::KillAll(_canvasGroup.Get(), Tween::ToTheEnd);
    if (InspRacePointsLabel) Tween::KillAll(&InspRacePointsLabel->Owner(), Tween::ToTheEnd);
    Tween::KillAll(MovingPart.Get(), Tween::ToTheEnd);
    Tween::KillAll(&MovingPart->Owner(), Tween::ToTheEnd);
}

}  // namespace vexa
