#include "backend/GameConfig.h"

#include <algorithm>
#include <stdexcept>

#include "backend/ContentVersionConstants.h"
#include "core/values/Constants.h"
#include "engine/base/Files.h"

namespace vexa {

// GameConfig.inc calls DOCUMENT once for each document of the configuration, and then undefines it. `Record` is the
// document's type, and `File` its file. `Kept` is the field of GameConfig that keeps the document, and KeptAs gives the
// type of this field. `Member` is the document's field in a ConfigDTO, and `Key` is that field's name in JSON.

#define DOCUMENT(Record, File, Kept, Member, Key) KeptAs<Record>::Type GameConfig::Kept;
#include "backend/GameConfig.inc"
EventTierCalculatorConfig GameConfig::EventTierCalculatorConfig;

std::optional<float> GameConfig::RemoteSetting(std::string_view name) {
    const auto found = RemoteSettings.find(name);
    return found == RemoteSettings.end() ? std::nullopt : std::optional(found->second);
}

// Keep takes a document over into its field of GameConfig. Most documents are only copied. Those that need more have a
// Keep of their own below.
template <class Record>
static void Keep(const Record& document, Record& kept) {
    kept = document;
}

static void Keep(const LootBoxConfigGeneralDTO& document, LootBoxConfigGeneralDTO& kept) {
    kept = document;
    // For these three values, the game server may have sent others.
    if (const auto coins = GameConfig::RemoteSetting("CoinBaseMultiplier")) kept.CoinBaseMultiplier = *coins;
    if (const auto gems = GameConfig::RemoteSetting("GemBaseMultiplier")) kept.GemBaseMultiplier = *gems;
    if (const auto parts = GameConfig::RemoteSetting("CarPartGeneralDropAmountMultiplier"))
        kept.CarPartGeneralDropAmountMultiplier = static_cast<double>(*parts);
}

static void Keep(const LeagueCalculatorConfigDTO& document, LeagueCalculatorConfigDTO& kept) {
    kept = document;
    GameConfig::EventTierCalculatorConfig = document.EventTierCalculatorConfig;
}

static void Keep(const CupsConfigDTO& document, CupHolder& kept) {
    kept.Cups = document.Cups;
    // Besides `Cups`, the document has a field of its own for some leagues. When that is filled, it takes the place of
    // the league's list in `Cups`.
    const std::pair<std::string_view, const std::optional<std::vector<CupConfigDTO>>&> named[] = {
        {Constants::LEAGUE_AB, document.ABTestingCups},      {Constants::LEAGUE_RALLY, document.RallyCups},
        {Constants::LEAGUE_TUTORIAL, document.TutorialCups}, {Constants::LEAGUE_STREET, document.StreetCups},
        {Constants::LEAGUE_TOURING, document.TouringCups},   {Constants::LEAGUE_DAILY, document.DailyCups},
        {Constants::LEAGUE_DRIFT, document.DriftCups},
    };
    for (const auto& [league, cups] : named)
        if (cups) kept.Cups[std::string(league)] = *cups;
    for (auto& [league, cups] : kept.Cups)
        std::erase_if(cups, [](const CupConfigDTO& cup) {
            return cup.ContentVersion > ContentVersionConstants::CupContentVersion;
        });
}

void GameConfig::Initialize(const ConfigDTO& config) {
#define DOCUMENT(Record, File, Kept, Member, Key) \
    if (config.Member) Keep(*config.Member, Kept);
#include "backend/GameConfig.inc"
}

float GameConfig::InitialDifficulty(std::string_view league) {
    // Values without an id are for all leagues that have no values of their own. In the file they come last.
    for (const auto& values : CupScoreConfig.LeagueDifficultyChangeValues)
        if (values.Id == league || values.Id.empty()) return values.InitialValue;
    LogWarning("No difficulty is set for the league " + std::string(league));
    return 1;
}

// A line of content/config/career-road.json. It gives a reward to one step of the career's road, or to many. So the
// road can change its length, and nobody has to write a reward for each new step.
struct CareerRewardRule {
    int At = 0;               // the only step that gets the reward; 0 when `Every` and `From` name the steps
    int Every = 0, From = 0;  // 5 and 2 name the steps 2, 7, 12 and so on
    std::string Id;
    vexa::RewardType RewardType{};
    int Amount = 0, PerStep = 0;  // step 3 gets Amount + 3 * PerStep

    bool Fits(int step) const {
        if (At > 0) return step == At;
        return Every > 0 && step % Every == From;
    }

    static void Describe(auto& type) {
        type.Field("At", &CareerRewardRule::At);
        type.Field("Every", &CareerRewardRule::Every);
        type.Field("From", &CareerRewardRule::From);
        type.Field("Id", &CareerRewardRule::Id);
        type.Field("RewardType", &CareerRewardRule::RewardType);
        type.Field("Amount", &CareerRewardRule::Amount);
        type.Field("PerStep", &CareerRewardRule::PerStep);
    }
};

static std::vector<RewardDataDTO> CareerRewards(int steps, Problems& problems) {
    const auto rules = FromJson<std::vector<CareerRewardRule>>(
        Files::ReadJson(Files::Content() / "config/career-road.json"), &problems);
    std::vector<RewardDataDTO> rewards;
    for (int step = 1; step <= steps; ++step) {
        RewardDataDTO& reward = rewards.emplace_back();
        // Of the lines that fit a step, the last one counts.
        for (const CareerRewardRule& rule : rules)
            if (rule.Fits(step)) reward = {rule.Id, rule.RewardType, rule.Amount + rule.PerStep * step};
    }
    return rewards;
}

// A document's file, and its name inside a ConfigDTO.
struct Document {
    const char *File, *Key;
};
static constexpr Document documents[] = {
#define DOCUMENT(Record, File, Kept, Member, Key) {"config/" File ".json", Key},
#include "backend/GameConfig.inc"
};

std::vector<std::string> GameConfig::Documents() {
    std::vector<std::string> files;
    for (const Document& document : documents) files.emplace_back(document.File);
    return files;
}

ConfigDTO GameConfig::Load(const std::vector<std::string>& files, Problems& problems) {
    Json all = Json::Object();
    // `files` has a file for each of `documents`, in the same order. They are the game's own, unless the main
    // scene names others.
    for (std::size_t i = 0; i < std::size(documents); ++i) {
        Json json = i < files.size() ? Files::ReadJson(Files::Content() / files[i]) : Json();
        if (json.IsNull()) throw std::runtime_error(std::string(documents[i].File) + " is missing or damaged");
        all.Set(documents[i].Key, std::move(json));
    }
    ConfigDTO config = FromJson<ConfigDTO>(all, &problems);
    if (config.RewardTracks && !config.RewardTracks->empty()) {
        RewardTrackDTO& career = config.RewardTracks->front();  // the career's road comes first
        career.TrackRewards = CareerRewards(static_cast<int>(career.UnlockRequirements.size()), problems);
        if (!career.TrackRewards.empty()) career.TrackRewards.back().Rank = 1;  // the end of the road brings a rank
    }
    return config;
}

}  // namespace vexa
