/*
 * Derives featured-car events from the clock and the list of cars, and stores none of them. Unix
 * time divided by Length gives an event's number, and the number gives its times, id and car. A
 * board's name carries this number, so OfBoard can rebuild the event from it.
 */
#include "server/second/Schedule.h"

#include <cstdlib>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "protocol/IsoDate.h"
#include "protocol/Limits.h"

namespace server {

using engine::Files;

static const std::string Prefix = "challenge_";

Schedule::Schedule() {
    for (const std::string& file : Files::List("cars"))
        _cars.push_back(Files::ReadJson(Files::Content() / (file + ".json"))["Id"].AsString());
    engine::Random order(3);  // always the same order, also after a restart
    order.Shuffle(_cars);
}

// Callers make sure that _cars isn't empty, or the remainder would divide by zero. Number 2 runs
// from 691200 to 1036800, and of two cars it gets the first.
Schedule::Event Schedule::Numbered(std::int64_t number) const {
    return {number * Length, (number + 1) * Length, Prefix + std::to_string(number),
            _cars[static_cast<std::size_t>(number) % _cars.size()]};
}

std::optional<Schedule::Event> Schedule::At(std::int64_t now) const {
    if (_cars.empty()) return std::nullopt;
    return Numbered(now / Length);
}

std::optional<Schedule::Event> Schedule::OfBoard(const std::string& leaderboard, std::int64_t now) const {
    if (_cars.empty() || !leaderboard.starts_with(Prefix)) return std::nullopt;
    const std::int64_t number = std::atoll(leaderboard.c_str() + Prefix.size());
    const bool isWellWritten = Prefix + std::to_string(number) == leaderboard;  // unlike "challenge_07"
    // "challenge_-3" passes the check above, so negative numbers are refused here.
    if (!isWellWritten || number <= 0 || number > now / Length) return std::nullopt;
    return Numbered(number);
}

bool Schedule::TakesScores(const std::string& leaderboard, std::int64_t now) const {
    if (!leaderboard.starts_with(Prefix)) return true;  // boards of other kinds never close
    // OfBoard also finds events that are over, so the end is checked below.
    const auto event = OfBoard(leaderboard, now);
    return event && now < event->End + vexa::Limits::ChallengeOnItsWay;
}

vexa::EventDefinition Schedule::Describe(const Event& event, std::int64_t now) {
    vexa::EventDefinition made;
    made.StartAt = vexa::IsoDate::Of(event.Start);
    made.EndBefore = vexa::IsoDate::Of(event.End);
    made.Car = event.Car;
    made.Id = event.Id;
    made.IsActive = now >= event.Start && now < event.End;
    // Negative once the event is over.
    made.SecondsLeft = static_cast<double>(event.End - now);
    made.ServerTime = vexa::IsoDate::Of(now);
    return made;
}

}  // namespace server
