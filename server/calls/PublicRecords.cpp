/*
 * Builds the records that players get to see of others, from stored players and made-up people
 * alike. PublicRecord finds one by id, ListedRecord shortens that for lists, and TopPlayers ranks
 * both kinds together before it fetches the records of one page. The trophies of made-up people
 * follow from `now`, so one moment is handed through a whole call, and the order fits the numbers
 * shown.
 */
#include "server/calls/PublicRecords.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <utility>
#include <vector>

#include "protocol/RecordWords.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::RecordWords;

static Json MadeUpRecord(const People& people, const Person& person, int trophies) {
    vexa::PlayerDTO record = people.Record(person);
    // Replaces the whole progression, so that it holds nothing set before but these trophies.
    record.Progression.emplace().CareerTrophies = trophies;
    return Wire(record);
}

Json WithTeam(Stores& kept, Json player) {
    // An unknown player stays null, instead of becoming a record with nothing but a team.
    if (player.IsNull()) return player;
    Json team = Json::Object();
    kept.Teams.WriteLink(player[RecordWords::Id].AsString(), team);
    player.Set(RecordWords::Team, std::move(team));
    return player;
}

Json PublicRecord(Stores& kept, const std::string& id, std::int64_t now) {
    const auto person = std::ranges::find(kept.People.All(), id, &Person::Id);
    return person == kept.People.All().end() ? WithTeam(kept, kept.Players.Public(id))
                                             : MadeUpRecord(kept.People, *person, person->TrophiesAt(now));
}

Json ListedRecord(Stores& kept, const std::string& id, std::int64_t now) {
    Json record = PublicRecord(kept, id, now);
    if (record.IsNull()) return record;
    record.Remove(RecordWords::Setups);
    // Refers into the record, so the short progression must be complete before Set replaces this
    // one.
    const Json& whole = record[RecordWords::Progression];
    Json shown = Json::Object();
    for (const RecordWords::Word name : {RecordWords::Trophies, RecordWords::Rank})
        shown.Set(name, whole[name].AsInt());
    record.Set(RecordWords::Progression, std::move(shown));
    return record;
}

Json::List PeopleNear(const People& people, int trophies, std::size_t amount, std::int64_t now) {
    std::vector<std::pair<int, const Person*>> near;
    // Without trophies a person hasn't begun to play.
    for (const Person& person : people.All())
        if (const int own = person.TrophiesAt(now)) near.emplace_back(own, &person);
    // Sorts by distance: for 1000 trophies, people with 900, 1040 and 1100 come as 1040, 900,
    // 1100. Equal distances keep the order of the list.
    std::ranges::stable_sort(near, {}, [=](const auto& one) { return std::abs(one.first - trophies); });
    near.resize(std::min(near.size(), amount));
    Json::List records;
    for (const auto& [own, person] : near) records.push_back(MadeUpRecord(people, *person, own));
    return records;
}

Json TopPlayers(Stores& kept, std::int64_t limit, std::int64_t skip, const std::string& countryCode, std::int64_t now) {
    std::vector<Players::Ranked> all;
    for (const Person& person : kept.People.All())
        if (countryCode.empty() || person.CountryCode == countryCode)
            if (const int trophies = person.TrophiesAt(now)) all.push_back({trophies, person.Id});
    // Players further behind can't be on this page. One more than the page holds tells that another page follows.
    std::ranges::move(kept.Players.Top(skip + limit + 1, countryCode), std::back_inserter(all));
    // With equal trophies, made-up people stand before players, because they were added first.
    std::ranges::stable_sort(all, std::greater(), &Players::Ranked::Trophies);
    // Not the number of all players, but enough to tell whether more follow: with skip 200 and
    // limit 100, up to 301 players were fetched, and any count above 300 means another page.
    const auto count = std::ssize(all);
    Json::List page;
    // When skip lies beyond the end, the page stays empty.
    for (std::int64_t i = skip; i < std::min(skip + limit, count); ++i)
        page.push_back(ListedRecord(kept, all[static_cast<std::size_t>(i)].Id, now));
    static constexpr const char *ThereIsMore = "TIM", *Page = "P";  // in a PlayerWrapperDTO
    return Json::Object({{ThereIsMore, count > skip + limit}, {Page, Json::Array(std::move(page))}});
}

}  // namespace server
