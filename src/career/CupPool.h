#pragma once

#include <optional>
#include <string>

#include "backend/LeagueConfig.h"
#include "career/CupData.h"

namespace vexa {

// Each league's cups that are still to be raced, in an order drawn by lot. The device keeps that order.
class CupPool {
public:
    static constexpr const char* CUP_POOL_DATA = "CupPoolData";

    std::optional<CupPoolData> CurrentCupPoolData;  // read from the device when it is first needed

    static const std::vector<CupConfigDTO>& CupsOf(const std::string& leagueId);
    // The first cup of a new player is in no pool. It has a race on each of its tracks; any other cup has a single
    // race, on one of its tracks.
    static bool IsFirstCup(const CupConfigDTO& cup) { return cup.RankRequirement < 0; }
    // The cup with that id; null when the league has none.
    static const CupConfigDTO* FindCup(const std::string& leagueId, const std::string& cupId);

    // Reads the pools from the device when they are first needed. Makes a pool for the league if it has none.
    void InitializeAvailableCups(const std::string& leagueId);
    // Takes a cup out of the league's pool: the next one that the player's rank allows. When no such cup is left, the
    // pools of all leagues are drawn anew. Returns nothing when the rank allows no cup of this league.
    std::optional<CupConfigDTO> PickCupFromPool(const std::string& leagueId);

private:
    void MakePoolFor(const std::string& leagueId);
    std::string TakeCupFrom(LeagueCupPool& pool);
};

}  // namespace vexa
