/*
 * Keeps each player's record as JSON text in a file named after the player's id. Loading and
 * saving each put their work into a lambda that Answer runs at once, so the callback has been
 * called before the function returns. A save turns the record into text, reads a second record
 * from it, and writes the file only if that one gives the same text.
 */
#include "spare/player/PlayerDataServiceLocal.h"

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Random.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<PlayerDataServiceLocal> registered("PlayerDataServiceLocal");

// All that the file holds. `PlayerData` alone describes neither reward tracks nor statistics.
struct StoredPlayer {
    PlayerData Player;
    TrackProgressions RewardTracks;
    Statistics PlayerStatistics;

    static void Describe(auto& type) {
        type.Field("Player", &StoredPlayer::Player);
        type.Field("RewardTracks", &StoredPlayer::RewardTracks);
        type.Field("PlayerStatistics", &StoredPlayer::PlayerStatistics);
    }
};

static std::string Write(const PlayerData& player) {
    StoredPlayer stored{player, {}, {}};
    // Either pointer may be null. Then the file gets an empty default, and Read later gives back
    // an object instead of null.
    if (player.RewardTracks) stored.RewardTracks = player.RewardTracks->Stored();
    if (player.PlayerStatistics) stored.PlayerStatistics = *player.PlayerStatistics;
    return ToJson(stored).Text();
}

static PlayerDataService::Record Read(const std::string& text) {
    const ParsedJson json = ParseJson(text);
    if (!json) throw std::runtime_error(json.Error);
    const auto stored = FromJson<StoredPlayer>(json.Value);
    auto player = std::make_shared<PlayerData>(stored.Player);
    player->RewardTracks = std::make_shared<Vexa2RewardTracks>(stored.RewardTracks);
    player->PlayerStatistics = std::make_shared<Statistics>(stored.PlayerStatistics);
    return player;
}

static std::filesystem::path FileOf(const std::string& id) {
    if (id.empty()) throw std::invalid_argument("Id is empty");
    const std::string name = "playerData-" + id;
    if (!Files::IsSafeName(name)) throw std::invalid_argument("Id is no file name");
    return Files::Data() / name;
}

// Does the work. Its result goes to `onSuccess`, and an exception that it throws to `onError`.
template <class Work>
static void Answer(const Work& work, const PlayerDataService::OnSuccess& onSuccess,
                   const PlayerDataService::OnError& onError) {
    PlayerDataService::Record result;
    try {
        result = work();
    } catch (const std::exception& failure) {
        if (onError) return onError(failure);
        return LogError(std::string("The player's record: ") + failure.what());
    }
    // This stands outside the try block, so that an exception from onSuccess doesn't also reach
    // onError.
    if (onSuccess) onSuccess(result);
}

PlayerDataService::Record PlayerDataServiceLocal::CreatePlayerData() const {
    Record record = ReadTemplate(PlayerDataTemplate);
    // Replaces whatever id the template has, so that new players don't share one file.
    record->Profile.Id = NewGuid();
    return record;
}

void PlayerDataServiceLocal::LoadPlayerData(const std::string& id, OnSuccess onSuccess, OnError onError) {
    const auto load = [&] {
        const std::filesystem::path file = FileOf(id);
        if (!std::filesystem::exists(file)) return CreatePlayerData();  // a new player, with a new id
        // A file that can't be read counts as empty and ends in an error. It must not pass for a
        // missing file, or the player would start afresh.
        const std::string text = Files::Read(file).value_or("");
        if (text.empty()) throw std::runtime_error("Data is empty");
        return Read(text);
    };
    Answer(load, onSuccess, onError);
}

void PlayerDataServiceLocal::SavePlayerData(Record playerData, OnSuccess onSuccess, OnError onError) {
    const auto save = [&] {
        if (!playerData) throw std::invalid_argument("Data is null");
        // Lets developers follow the crate points.
        Log("Silver chest points: " + std::to_string(playerData->Wallet.LootBoxData.SilverChestPoints));
        const std::string text = Write(*playerData);
        Record again = Read(text);  // what can't be read back isn't saved
        // Catches values that change on their way through the text. This comes before the write,
        // so that such a record leaves the old file untouched.
        if (Write(*again) != text) throw std::runtime_error("Invalid data after save");
        constexpr bool OnlyOwnerReads = true;
        if (!LastingFile::Write(FileOf(playerData->Profile.Id), text, OnlyOwnerReads))
            throw std::runtime_error("Data can't be written");
        // The caller gets the copy read from the text, which has its own reward tracks and
        // statistics.
        return again;
    };
    Answer(save, onSuccess, onError);
}

}  // namespace vexa
