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
    // The first cup of a new player stands in no pool, and is raced on all of its tracks; any other cup on one.
    static bool IsFirstCup(const CupConfigDTO& cup) { return cup.RankRequirement < 0; }
    // The cup with that id; null when the league has none.
    static const CupConfigDTO* FindCup(const std::string& leagueId, const std::string& cupId);

    // Reads the pools from the device, and makes that league's if there is none.
    void InitializeAvailableCups(const std::string& leagueId);
    // Takes out the next cup that the player's rank allows. When none is left, the pools of all leagues are drawn anew.
    // Nothing in a league without cups.
    std::optional<CupConfigDTO> PickCupFromPool(const std::string& leagueId);

private:
    void MakePoolFor(const std::string& leagueId);
    std::string TakeCupFrom(LeagueCupPool& pool);
};

}  // namespace vexa
