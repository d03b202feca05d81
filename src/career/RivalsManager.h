#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/flow/EventManager.h"
#include "player/PlayerItemData.h"

namespace vexa {

struct RivalsUpdateEvent : GameEvent {};

// The rivals, as the device keeps them.
struct RivalGroup {
    std::string StretchId;     // the stretch of the career that they climb with the player: the id of its reward track
    std::int64_t GrowAt = 0;   // server time at which they next gain trophies
    bool AskedServer = false;  // the server is asked for rivals once for each group
    std::vector<std::string> Ahead;  // ids of rivals with at least the player's trophies, at the last TakePassed
    std::vector<PlayerItemData> People;

    static void Describe(auto& type) {
        type.Field("Road", &RivalGroup::StretchId);  // the older name, under which devices have stored it
        type.Field("GrowAt", &RivalGroup::GrowAt);
        type.Field("AskedServer", &RivalGroup::AskedServer);
        type.Field("Ahead", &RivalGroup::Ahead);
        type.Field("People", &RivalGroup::People);
    }
};

// People who climb the same stretch of the career as the player: they gain trophies from day to day, and some of them
// drive in his cups. The next stretch brings new ones.
class RivalsManager : public Component {
public:
    static constexpr const char* PREFS_RIVAL_JSON = "Rivals";
    static constexpr int Amount = 24;  // rivals in a full group

    // Made on first use; it outlives scenes.
    static RivalsManager& Instance();
    EventManager& Events() { return Owner().GetOrAdd<EventManager>(); }

    // Brings the group up to date. The server may replace it later: then a RivalsUpdateEvent comes.
    void FetchRivals();
    // The group with the player in it, the most trophies first.
    std::vector<PlayerItemData> Standings();
    // Names of the rivals whom the player has overtaken since the last call, the best of them first.
    std::vector<std::string> TakePassed();
    // Names of the rivals for a cup: those nearest to the player in trophies, no two with the same avatar.
    std::vector<std::string> Nearest(int amount);
    // By how many trophies that rival leads the player, below 0 when the rival is behind; nothing for anybody else.
    std::optional<int> LeadOf(const std::string& id);
    // Adds the trophies that a driver has won in the player's cup, if that driver is a rival.
    void Pay(const std::string& id, int trophies);

private:
    void Read();
    void Save() const;
    void Grow();
    void FillUp();
    void AskServer();
    std::vector<std::string> WhoIsAhead() const;
    PlayerItemData* Find(const std::string& id);

    std::optional<RivalGroup> _group;
};

}  // namespace vexa
