#include <algorithm>

#include "core/values/EnvironmentSettings.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "protocol/relay/RoomWords.h"
#include "relay/link/NetUtils.h"
#include "relay/room/Room.h"

namespace vexa::relay {

// Members that this device adds to a room when no relay does: bots, whose cars the game drives, and ghosts, whose cars
// replay a drive. Each bot is a driver from the catalog, known by his name. He is about as strong as the player of this
// device, who is the `model` below.

// Chooses the drivers for the room's bots. The game adds bots only to offline rooms, and each of these gets new
// drivers. If it added bots to a relay's room, all devices there would choose the same drivers, by the room's name.
void Room::InitializeRandomBotNames() {
    if (!_botNames.empty()) return;
    std::uint64_t seed = 14695981039346656037u;  // becomes the name's FNV hash
    for (const char letter : Name) seed = (seed ^ static_cast<unsigned char>(letter)) * 1099511628211u;
    _random = Random(isOfflineRoom ? Random::Shared().Next() : seed);
    _botNames = PickDrivers(EnvironmentSettings::Active().CarsPerRace, _random);
    if (_botNames.empty()) _botNames.push_back("Rival");
    _nextBotName = 0;
}

// The next driver's name that nobody in the room has. When all are taken, one of them comes twice.
std::string Room::GenerateBotName() {
    const auto isTaken = [this](const std::string& name) {
        return std::ranges::any_of(Clients, [&](const Member& other) {
            return other->ClientData["User"]["PublicUsername"].AsString() == name;
        });
    };
    std::string name;
    for (std::size_t tries = 0; tries < _botNames.size(); ++tries) {
        name = _botNames[_nextBotName % _botNames.size()];
        ++_nextBotName;
        if (!isTaken(name)) break;
    }
    return name;
}

std::uint32_t Room::GetBotId() const {
    std::uint32_t id = 2;  // 1 is the player's in an offline room
    while (GetPlayer(id, OnlyPresent)) ++id;
    return id;
}

// Players with few trophies meet no cars of the highest rarities, and those with many meet no common ones.
std::string Room::GetRandomBotCar(int playerTrophyCount) {
    std::vector<RarityId> rarities = {RarityId::Rare};
    if (playerTrophyCount <= 5000) rarities.push_back(RarityId::Common);
    if (playerTrophyCount >= 2000) rarities.insert(rarities.end(), {RarityId::Epic, RarityId::Legendary});
    const RarityId rarity = _random.Pick(rarities);
    std::vector<std::string> cars;
    for (const CarValues* car : MasterCatalog::AllCars())
        if (car->BotsDriveIt && car->RarityId() == rarity) cars.push_back(car->Id);
    return cars.empty() ? MasterCatalog::AllCars().front()->Id : _random.Pick(cars);
}

Room::Member Room::CreateLocalBot(const User& model) {
    InitializeRandomBotNames();
    const std::uint32_t id = GetBotId();
    const auto bot = std::make_shared<Player>(id);
    bot->IsBot = true;
    bot->Room = weak_from_this();  // says who drives the bot: the room's master. Nobody drives a ghost.
    const std::string name = GenerateBotName();
    const PlayerProfile driver = ProfileOfDriver(name);

    // The model's build, but with another car.
    const int trophies = model.VeterancyRating;  // the sum of the trophies of all his cars
    Json build = model.UserData["CarBuild"].IsObject() ? model.UserData["CarBuild"] : Json::Object();
    Json car = build["Car"].IsObject() ? build["Car"] : Json::Object();
    car.Set("Id", GetRandomBotCar(trophies));
    build.Set("Car", std::move(car));

    const auto reduced = [this](int rating) {
        const int percent = _random.Range(80, 101);  // 80 to 100
        return static_cast<int>(static_cast<float>(rating) * static_cast<float>(percent) / 100);
    };
    User user;
    user.Id = static_cast<int>(id);
    user.UserName = "bot-" + std::to_string(id);
    user.PublicUsername = name;
    user.CountryCode = driver.CountryCode;
    user.Region = "EU";
    user.Version = "1.0.0";
    user.VeterancyRating = reduced(trophies);
    user.SkillRating = reduced(model.SkillRating);
    user.UserData = Json::Object({{"CarBuild", std::move(build)}, {"Avatar", driver.Avatar}});
    bot->ClientData = Json::Object({{"username", name}, {"User", ToJson(user)}});
    return bot;
}

void Room::AddBots(int botCount, const User& model) {
    for (int i = 0; i < botCount; ++i) Clients.push_back(CreateLocalBot(model));
}

void Room::AddGhosts(int ghostCount) {
    for (int i = 0; i < ghostCount; ++i) {
        const auto ghost = std::make_shared<Player>(GetBotId());
        ghost->IsGhost = true;
        const int number = RelayServerClientNetUtils::Random().Range(1000, 9999);
        ghost->ClientData = Json::Object({{"username", "Ghost #" + std::to_string(number)}});
        Clients.push_back(ghost);
    }
}

// Only for the developers' scene "Game", where a race is over when the player has come in. Bots that still drive get a
// random time, which may even be better than the player's.
void Room::FakeBotResults() {
    Log("FAKE OFFLINE BOT RESULTS!");
    for (const Member& member : Clients)
        if (member->IsBot && !HasPlayerFinished(*member))
            member->ClientData.Set(MemberWords::TotalTime, RelayServerClientNetUtils::Random().Range(10.0f, 110.0f));
}

}  // namespace vexa::relay
