/*
 * Hands out a league's cups one at a time from a shuffled list, so that a cup doesn't return
 * before the pools are drawn anew. PickCupFromPool loads or makes the pool, lets TakeCupFrom
 * remove a cup and store the rest, and starts over once if none fitted. All of this works on
 * CurrentCupPoolData, which InitializeAvailableCups must have filled before the result of FindPool
 * is dereferenced.
 */
#include "career/CupPool.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "career/CupStorage.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "player/record/PlayerData.h"

namespace vexa {

const std::vector<CupConfigDTO>& CupPool::CupsOf(const std::string& leagueId) {
    return GameConfig::Cups.Cups[leagueId];
}

const CupConfigDTO* CupPool::FindCup(const std::string& leagueId, const std::string& cupId) {
    for (const CupConfigDTO& cup : CupsOf(leagueId))
        if (cup.CupId == cupId) return &cup;
    return nullptr;
}

static LeagueCupPool* FindPool(CupPoolData& pools, const std::string& leagueId) {
    for (LeagueCupPool& pool : pools.LeagueCupPools)
        if (pool.LeagueId == leagueId) return &pool;
    return nullptr;
}

void CupPool::InitializeAvailableCups(const std::string& leagueId) {
    if (!CurrentCupPoolData) {
        // The empty value comes first: if reading throws, it stays in place, and the league gets a
        // new pool below.
        CurrentCupPoolData.emplace();
        if (Preferences::Has(CUP_POOL_DATA)) {
            try {
                CurrentCupPoolData = CupStorage::Read<CupPoolData>(CUP_POOL_DATA);
            } catch (const std::exception& error) {
                LogError(std::string("The cups still to be raced can't be read: ") + error.what());
            }
        }
    }
    if (!FindPool(*CurrentCupPoolData, leagueId)) MakePoolFor(leagueId);
}

void CupPool::MakePoolFor(const std::string& leagueId) {
    LeagueCupPool& pool = CurrentCupPoolData->LeagueCupPools.emplace_back();
    pool.LeagueId = leagueId;
    for (const CupConfigDTO& cup : CupsOf(leagueId))
        if (!IsFirstCup(cup)) pool.CupIds.push_back(cup.CupId);  // a first cup is for new players only
    Random::Shared().Shuffle(pool.CupIds);
}

// Takes out the next cup that the player's rank allows. Returns its id, or "" when there is none.
std::string CupPool::TakeCupFrom(LeagueCupPool& pool) {
    const auto taken = std::find_if(pool.CupIds.begin(), pool.CupIds.end(), [&](const std::string& id) {
        const CupConfigDTO* cup = FindCup(pool.LeagueId, id);
        // An id that the configuration no longer has is passed over. With rank 3 and cups that
        // need 5, 2 and 1, the second is taken, and the first stays in front until the rank allows
        // it.
        return cup && cup->RankRequirement <= PlayerData::Self->Progression.Rank;
    });
    std::string id;
    if (taken != pool.CupIds.end()) {
        id = *taken;
        pool.CupIds.erase(taken);
    }
    CupStorage::Write(CUP_POOL_DATA, ToJson(*CurrentCupPoolData));
    return id;
}

std::optional<CupConfigDTO> CupPool::PickCupFromPool(const std::string& leagueId) {
    InitializeAvailableCups(leagueId);
    std::string id = TakeCupFrom(*FindPool(*CurrentCupPoolData, leagueId));
    if (id.empty()) {
        // The player has had all cups that his rank allows. So the pools of all leagues are drawn anew.
        CurrentCupPoolData.reset();
        // TakeCupFrom has just stored the old pools. Left there, they would be read back at once,
        // and nothing would be drawn anew.
        Preferences::Delete(CUP_POOL_DATA);
        InitializeAvailableCups(leagueId);
        id = TakeCupFrom(*FindPool(*CurrentCupPoolData, leagueId));
    }
    const CupConfigDTO* cup = FindCup(leagueId, id);
    return cup ? std::optional(*cup) : std::nullopt;
}

}  // namespace vexa
