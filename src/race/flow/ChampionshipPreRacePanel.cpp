#include "race/flow/ChampionshipPreRacePanel.h"

#include "career/CupManager.h"
#include "career/events/EventRaceManager.h"
#include "core/ports/Tutorial.h"
#include "engine/scene/Call.h"
#include "engine/ui/Layout.h"
#include "gamedata/MasterCatalog.h"
#include "race/results/UICompetitorItem.h"
#include "track/records/OwnTracks.h"

namespace vexa {

static RegisterComponent<ChampionshipPreRacePanel> registered("ChampionshipPreRacePanel");
static RegisterComponent<HotLapEventPreRacePanel> hotLap("HotLapEventPreRacePanel");
static RegisterComponent<TrackTestPreRacePanel> trackTest("TrackTestPreRacePanel");
static RegisterCall<&ChampionshipPreRacePanel::OnButtonAutoPlayClickked> autoPlays(
    "ChampionshipPreRacePanel.OnButtonAutoPlayClickked");

static constexpr const char* Large = "<size=175%><color=#F08C3C>";

void ChampionshipPreRacePanel::ResetUI() {
    inspPreRaceInfoPanel->SetActive(false);
    HideButtons();
}

void ChampionshipPreRacePanel::HideButtons() {
    for (const Ref<Button>& button : {inspStartCountdownButton, inspAutoPlayButton})
        if (button) button->Owner().SetActive(false);
}

void ChampionshipPreRacePanel::Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) {
    ResetUI();
    _race = std::move(race);
    OnPanelClose = std::move(onPanelClose);
    const CupManager& cups = CupManager::Instance();
    ShowHeader(_race->RaceInfo.TrackData);
    inspRaceCounter->Value = cups.ActiveCupData->RaceCounter();
    inspRaceCounter->Owner().Parent()->SetActive(cups.ActiveCupData->CupTracks.size() > 1);
    FillList();
    After(ResultsDisplayDelay, [this] { ShowCompetitors(); });
}

void ChampionshipPreRacePanel::ShowHeader(const TrackData& track) {
    inspRaceHeader->Value =
        Localization::Translate("Menu/Race Start Screen/Welcome To") + "\n" + Large + track.TranslatedName();
}

UICompetitorItem* ChampionshipPreRacePanel::AddRow() {
    const Object* made = Instantiate(inspCompetitorItemPrefab, &inspCompetitorItemContainer->Owner());
    auto* row = made ? made->Get<UICompetitorItem>() : nullptr;
    if (!row) return nullptr;
    constexpr float atOnce = 0;
    row->Hide(atOnce);  // until ShowCompetitors shows the rows, one after another
    inspCompetitorItemContainer->AddItem(*row);
    return row;
}

// Shows the line-up before the first race of a cup, and the standings before each later race.
void ChampionshipPreRacePanel::FillList() {
    CupManager& cups = CupManager::Instance();
    const std::string& player = PlayerData::Self->Profile.Id;
    int place = 0;
    const auto& lineUp = cups.LineUp();  // also updates the trophies that the standings show
    const bool hasBegun = cups.ActiveCupData->RemainingRaceIDs.size() < cups.ActiveCupData->CupTracks.size();
    if (hasBegun) {
        const CupRows noNewResults;
        for (const auto& row : cups.ReturnProjectedCupStandings(noNewResults))
            if (auto* shown = AddRow()) shown->ShowStanding(*row, place++, row->UserID == player);
        return;
    }
    for (const auto& row : lineUp)
        if (auto* shown = AddRow()) shown->OnCreation(*row, place++, row->UserID == player);
}

void ChampionshipPreRacePanel::ShowCompetitors() {
    // A new player first gets a driving lesson instead of the list. The race starts when the lesson ends.
    const bool hasLessonBegun = Ask<Tutorial>().Trigger(Tutorials::Driving);
    if (hasLessonBegun) return HideButtons();
    inspPreRaceInfoPanel->SetActive(true);
    inspCompetitorItemContainer->Display(0.1f, 0.12f);  // seconds: before the first row, and between two
    After(AllowContinueDelay, [this] { AllowContinue(); });
}

// Shows only the start button, as no template has an inspAutoPlayButton yet.
void ChampionshipPreRacePanel::AllowContinue() {
    if (inspStartCountdownButton) inspStartCountdownButton->Owner().SetActive(true);
}

void ChampionshipPreRacePanel::ButtonCloseClicked() {
    for (const Ref<Button>& button : {inspStartCountdownButton, inspAutoPlayButton})
        if (button) button->Interactable = false;
    PreRacePanelBase::ButtonCloseClicked();
}

void ChampionshipPreRacePanel::OnButtonAutoPlayClickked() {
    _race->Player.PlayerCar->drv()->SetAIController(true);
    ButtonCloseClicked();
}

void TrackTestPreRacePanel::ShowHeaderOfOwnTrack(const std::string& name) {
    const std::string own = Localization::Translate("Editor/Your Track");
    inspRaceHeader->Value = name == OwnTracks::Unnamed ? Large + own : own + "\n" + Large + Text::EscapeLine(name);
}

void TrackTestPreRacePanel::Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) {
    ResetUI();
    _race = std::move(race);
    OnPanelClose = std::move(onPanelClose);
    const TrackData& track = _race->RaceInfo.TrackData;
    if (MasterCatalog::TrackExists(track.Id))
        ShowHeader(track);
    else
        ShowHeaderOfOwnTrack(track.TrackName);
    inspCompetitorItemContainer->ClearAndDestroyCollectionItems();  // this panel stays when the drive begins anew
    // The rows share the height of the list. The player's row alone would fill all of it, so without rivals it keeps
    // its own height.
    const bool hasRivals = !_race->BaseData.Opponents.empty();
    inspCompetitorItemContainer->Owner().Get<VerticalLayout>()->ExpandHeight = hasRivals;
    const auto add = [this](const CupCompetitorData& driver, bool isPlayer) {
        UICompetitorItem* row = AddRow();
        if (!row) return;
        constexpr int UnusedPlace = 0;  // without a cup, the row shows "-"
        row->OnCreation(driver, UnusedPlace, isPlayer);
        row->InspRacePointsLabel->Value = "";
    };
    constexpr bool IsPlayer = true;
    add(CupCompetitorData(*PlayerData::Self), IsPlayer);
    for (const auto& rival : _race->BaseData.Opponents) add(CupCompetitorData(*rival), !IsPlayer);
    After(ResultsDisplayDelay, [this] { ShowCompetitors(); });
}

void HotLapEventPreRacePanel::Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) {
    ResetUI();
    _race = std::move(race);
    OnPanelClose = std::move(onPanelClose);
    ShowHeader(_race->RaceInfo.TrackData);
    const std::string& player = PlayerData::Self->Profile.Id;
    RaceInfo::Opponents rows = *_race->RaceInfo.OpponentData;
    const auto isPlayer = [&](const auto& row) { return row->UserId == player; };
    if (std::ranges::none_of(rows, isPlayer))
        rows.push_back(EventRaceManager::MakePlayer());  // he has no lap yet, so he comes last
    for (const auto& row : rows)
        if (auto* shown = AddRow())
            shown->OnCreation(*row, RaceResultType::HotlapEvent, row->EventPosition, isPlayer(row));
    After(ResultsDisplayDelay, [this] { ShowCompetitors(); });
}

}  // namespace vexa
