/*
 * Turns the results that a room holds into the sorted list SortedResults. SetResults orders the
 * entries by TimeForSort, then joins each with its player, from whom the skill rating and lap
 * times come. The list is static and rebuilt by each call, so results of an earlier race don't
 * remain.
 */
#include "relay/session/ResultsController.h"

#include <algorithm>
#include <limits>

#include "protocol/relay/RoomWords.h"

namespace vexa::relay {

float ResultsController::TimeForSort(float time) {
    constexpr float last = std::numeric_limits<float>::max();
    const bool hasNotStarted = time < 0, isOnTheRoad = time == 0;
    return hasNotStarted ? last : isOnTheRoad ? last / 2 : time;
}

void ResultsController::SetResults(const Room& room) {
    Log("Set results:\n" + room.Results().Text());
    // An entry without a time is sorted as if its driver had never started.
    const auto sortedTime = [](const Json& entry) {
        return TimeForSort(static_cast<float>(entry["TotalTime"].AsNumber(-1)));
    };
    Json::List entries = room.Results().Items();
    // The sort is stable, so drivers with equal keys, such as two who never started, keep the
    // order of the room's results.
    std::ranges::stable_sort(entries, {}, sortedTime);
    SortedResults.clear();
    int place = 0;
    for (const Json& entry : entries) {
        const auto id = static_cast<std::uint32_t>(entry["ClientID"].AsInt());
        const auto player = room.GetPlayer(id, Room::AlsoDisconnected);
        if (!player) {
            LogError("Player not found for results: " + std::to_string(id));
            continue;
        }
        RaceResult result;
        result.Player = player;
        result.OriginalSkillRating = player->SkillRating();
        result.DeltaSkillRating = static_cast<int>(entry["DeltaSkillRating"].AsInt());
        result.TotalTime = static_cast<float>(entry["TotalTime"].AsNumber());
        for (const Json& lap : player->ClientData[MemberWords::LapTimes].Items())
            result.LapTimes.push_back(static_cast<float>(lap.AsNumber()));
        // Without given places, times of 61.2, 0, 58.9 and -1 are sorted to 58.9, 61.2, 0 and -1,
        // and get the places 1, 2, 4 and 4.
        if (entry.Has("Placement"))
            result.Placement = static_cast<int>(entry["Placement"].AsInt());
        else  // the race ended offline, so no relay has given places
            result.Placement = result.TotalTime > 0 ? ++place : static_cast<int>(entries.size());
        SortedResults.push_back(std::move(result));
    }
}

}  // namespace vexa::relay
