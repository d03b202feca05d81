#include "server/calls/PublicRecords.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace server {

static Json RecordOf(const People& people, const Person& person, int trophies) {
    vexa::PlayerDTO record = people.Record(person);
    record.Progression.emplace().CareerTrophies = trophies;
    return engine::ToJson(record, engine::JsonStyle::Wire);
}

Json PublicRecord(const People& people, const std::string& id, std::int64_t now) {
    const auto found = std::ranges::find(people.All(), id, &Person::Id);
    return found == people.All().end() ? Json() : RecordOf(people, *found, found->TrophiesAt(now));
}

Json::List PeopleNear(const People& people, int trophies, std::size_t amount, std::int64_t now) {
    std::vector<std::pair<int, const Person*>> near;
    for (const Person& person : people.All())
        if (const int own = person.TrophiesAt(now)) near.emplace_back(own, &person);
    std::ranges::stable_sort(near, {}, [=](const auto& one) { return std::abs(one.first - trophies); });
    near.resize(std::min(near.size(), amount));
    Json::List records;
    for (const auto& [own, person] : near) records.push_back(RecordOf(people, *person, own));
    return records;
}

Json TopPlayers(Stores& kept, std::int64_t limit, std::int64_t skip, const std::string& countryCode, std::int64_t now) {
    struct Ranked {
        std::int64_t Trophies;
        const Person* Made;
        Json Record;
    };
    std::vector<Ranked> all;
    for (const Person& person : kept.People.All())
        if (countryCode.empty() || person.CountryCode == countryCode)
            if (const int trophies = person.TrophiesAt(now)) all.push_back({trophies, &person, {}});
    // Whoever stands behind so many players can't be on this page.
    for (std::int64_t read = 0; read < skip + limit; read += Players::MostShown)
        for (Json& player : kept.Players.Top(Players::MostShown, read, countryCode)) {
            const std::int64_t trophies = player["P"]["T"].AsInt();
            all.push_back({trophies, nullptr, std::move(player)});
        }
    std::ranges::stable_sort(all, std::greater(), &Ranked::Trophies);
    Json::List page;
    for (std::int64_t i = skip; i < std::min<std::int64_t>(skip + limit, static_cast<std::int64_t>(all.size())); ++i) {
        Ranked& ranked = all[static_cast<std::size_t>(i)];
        page.push_back(ranked.Made ? RecordOf(kept.People, *ranked.Made, static_cast<int>(ranked.Trophies))
                                   : std::move(ranked.Record));
    }
    const bool more = static_cast<std::int64_t>(all.size()) > skip + limit;
    return Json::Object({{"TIM", more}, {"P", Json::Array(std::move(page))}});
}

}  // namespace server
