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

static constexpr float Beside = -1400;  // where a row begins to slide in, on the canvas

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

// A plus marks trophies that were won in this cup, unlike those that somebody owns.
void UICompetitorItem::ShowTrophies() {
    Write(InspRacePointsLabel,
          (_showsCupTrophies && _currentTrophies > 0 ? "+" : "") + ToTrophiesFormat(_currentTrophies));
}

void UICompetitorItem::OnCreation(const CupCompetitorData& competitor, int cupPosition, bool highlightItem) {
    ShowDriver(competitor, highlightItem);
    _currentTrophies = competitor.CarTrophies;
    _showsCupTrophies = false;
    ShowTrophies();
    const bool hasPlace = competitor.CupTrophies != 0;  // before a cup's first race nobody has one
    Write(InspPositionLabel, hasPlace ? std::to_string(cupPosition + 1) + "." : "-");
    Write(InspPointsAddLabel, "");
}

void UICompetitorItem::ShowPlace(int position) { Write(InspPositionLabel, std::to_string(position + 1) + "."); }

void UICompetitorItem::ShowStanding(const CupCompetitorData& competitor, int cupPosition, bool highlightItem) {
    OnCreation(competitor, cupPosition, highlightItem);
    ShowPlace(cupPosition);
    if (InspRacePointsLabel) InspRacePointsLabel->GetRect().Position.Y = 9;  // makes room for the cup's trophies below
    ShowGain(competitor.CupTrophies);
    if (InspPointsAddLabel)
        InspPointsAddLabel->Value = Localization::Translate("Race/Line Up/This Cup", InspPointsAddLabel->Value);
}

void UICompetitorItem::ShowGain(int trophies) {
    Write(InspPointsAddLabel, (trophies >= 0 ? "+" : "") + std::to_string(trophies));
    if (InspPointsAddLabel) InspPointsAddLabel->Tint = Palette::Get(trophies < 0 ? "red-light" : "green-light");
}

void UICompetitorItem::OnCreation(const CupCompetitorData& competitor, RaceResultType leaderboardType, int position,
                                  int trophyGain, bool highlightItem) {
    ShowDriver(competitor, highlightItem);
    Write(InspPositionLabel, position == RaceSettlement::NoPlace ? "-" : std::to_string(position + 1) + ".");
    if (leaderboardType == RaceResultType::HotlapEvent) return;
    _currentTrophies = competitor.CupTrophies;  // online: what the driver's car had before the race
    _showsCupTrophies = leaderboardType != RaceResultType::MultiplayerResult;
    ShowTrophies();
    const bool isResult = leaderboardType != RaceResultType::CupStandings;
    // In a cup's first race nobody has won trophies in the cup yet, and none are shown: a 0 would look as if the driver
    // had lost the trophies that he owns.
    if (isResult && _showsCupTrophies && _currentTrophies == 0) Write(InspRacePointsLabel, "");
    _pointsAdd = leaderboardType == RaceResultType::MultiplayerResult ? trophyGain : competitor.TrophyGain;
    if (isResult)
        ShowGain(_pointsAdd);
    else
        Write(InspPointsAddLabel, "");
}

void UICompetitorItem::ShowTime(float seconds, float winnersTime) {
    // Online, a driver who was still on the road at the end has only the time of his finished laps.
    const bool isKnown = seconds > 0 && seconds >= winnersTime && seconds < CompetitorData::NotFinished;
    const bool isWinner = winnersTime == 0;
    if (isKnown)
        Write(InspRaceTimeLabel, isWinner ? ToLapTimeFormat(seconds) : "+" + ToDecimalFormat(seconds - winnersTime, 2));
    else
        Write(InspRaceTimeLabel,
              seconds < CompetitorData::NotFinished ? "" : Localization::Translate("Race/Online/Not Home"));
}

void UICompetitorItem::ShowWithoutTime(RaceEnd end) {
    static constexpr const char* Terms[] = {"", "Still Racing", "Not Home", "Left"};  // by RaceEnd
    // Before the end neither place nor gain is sure, and drivers who have left get none.
    if (end != RaceEnd::NotHome) {
        Write(InspPositionLabel, "-");
        Write(InspPointsAddLabel, "");
    }
    Write(InspRaceTimeLabel,
          Localization::Translate(std::string("Race/Online/") + Terms[static_cast<std::size_t>(end)]));
}

void UICompetitorItem::OnCreation(const OpponentData& opponent, RaceResultType raceType, int position,
                                  bool highlightItem) {
    ShowDriver(CompetitorData(opponent), highlightItem);
    Write(InspPositionLabel, position <= 0 ? "-" : std::to_string(position) + ".");  // here it counts from 1
    if (raceType != RaceResultType::HotlapEvent) return;
    if (InspPlayerCarLabel) InspPlayerCarLabel->Owner().SetActive(true);
    Write(InspRacePointsLabel,
          opponent.Time > 0 ? ToLapTimeFormat(opponent.Time) : Localization::Translate("Race/Line Up/No Time"));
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
        Write(InspPointsAddLabel, value ? std::to_string(value) : "");
    }).SetTarget(this);
    if (InspRacePointsLabel)
        PunchScale(InspRacePointsLabel->Owner(), Vector3::One * 0.1f, 0.07f)
            .SetLoops(static_cast<int>(projectionTime) * 10);
}

void UICompetitorItem::Show(float delay) {
    Fade(*_canvasGroup, 1, 0.3f).SetDelay(delay);
    if (MovingPart) MoveX(*MovingPart, 0, 0.3f).From(Beside).SetEase(Ease::OutExpo).SetDelay(delay);
}

void UICompetitorItem::Hide(float delay) {
    if (delay <= 0)
        _canvasGroup->Alpha = 0;
    else
        Fade(*_canvasGroup, 0, 0.3f).SetDelay(delay);
}

Tween UICompetitorItem::Flip(bool toVisible, float delay) {
    Object& part = MovingPart ? MovingPart->Owner() : Owner();
    return Scale(part, {1, toVisible ? 1.0f : 0.0f, 1}, 0.1f)
        .SetEase(toVisible ? Ease::OutExpo : Ease::InExpo)
        .SetDelay(delay);
}

void UICompetitorItem::EndMotion() {
    Tween::KillAll(this, Tween::ToTheEnd);
    Tween::KillAll(_canvasGroup.Get(), Tween::ToTheEnd);
    if (InspRacePointsLabel) Tween::KillAll(&InspRacePointsLabel->Owner(), Tween::ToTheEnd);
    if (!MovingPart) return;
    Tween::KillAll(MovingPart.Get(), Tween::ToTheEnd);
    Tween::KillAll(&MovingPart->Owner(), Tween::ToTheEnd);
}

}  // namespace vexa
