#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "protocol/BackendRecords.h"

namespace server {

// Featured-car events follow each other without a gap, each around another car. Times are in unix seconds.
class Schedule {
public:
    static constexpr std::int64_t Length = 4 * 86400;  // seconds

    struct Event {
        std::int64_t Start = 0, End = 0;
        std::string Id, Car;
    };

    Schedule();
    // Empty when the content holds no cars.
    std::optional<Event> At(std::int64_t now) const;
    // The event of that leaderboard; none for a board of another kind, or one that hasn't begun.
    std::optional<Event> OfBoard(const std::string& leaderboard, std::int64_t now) const;
    // True for an event's board while the event runs, and a little longer, for scores that are on their way. Boards of
    // other kinds always take scores.
    bool TakesScores(const std::string& leaderboard, std::int64_t now) const;
    // What a game is told of an event when it asks at `now`.
    static vexa::EventDefinition Describe(const Event& event, std::int64_t now);

private:
    Event Numbered(std::int64_t number) const;
    std::vector<std::string> _cars;
};

}  // namespace server
