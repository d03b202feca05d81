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
    // The career is cut into stretches, and each stretch has a reward track. This is the id of the reward track on
    // which the player was when he got these rivals.
    std::string StretchId;
    std::int64_t GrowAt = 0;   // server time at which the rivals next gain trophies
    bool AskedServer = false;  // true once the server was asked to send rivals for this group
    // Ids of the rivals who were ahead of the player, or level with him, at the last TakePassed. Each new day adds
    // those who are ahead by then. A rival in this list is overtaken as soon as he has fewer trophies than the player.
    std::vector<std::string> Ahead;
    std::vector<PlayerItemData> People;

    static void Describe(auto& type) {
        type.Field("Road", &RivalGroup::StretchId);  // the older name, under which devices have stored it
        type.Field("GrowAt", &RivalGroup::GrowAt);
        type.Field("AskedServer", &RivalGroup::AskedServer);
        type.Field("Ahead", &RivalGroup::Ahead);
        type.Field("People", &RivalGroup::People);
    }
};

// Rivals are people who climb the same stretch of the career as the player. They gain trophies from day to day, and
// some of them drive in his cups. When the player reaches the next stretch, he gets new rivals.
class RivalsManager : public Component {
public:
    static constexpr const char* PREFS_RIVAL_JSON = "Rivals";
    static constexpr int Amount = 24;  // rivals in a full group

    // Made on first use; it outlives scenes.
    static RivalsManager& Instance();
    EventManager& Events() { return Owner().GetOrAdd<EventManager>(); }

    // Makes a new group when the player has reached another stretch, and lets the rivals gain trophies when a new day
    // has begun. The server may send other rivals later. They join the group, and a RivalsUpdateEvent is sent.
    void FetchRivals();
    // The group with the player in it, the most trophies first.
    std::vector<PlayerItemData> Standings();
    // Names of the rivals whom the player has overtaken since the last call, the best of them first.
    std::vector<std::string> TakePassed();
    // Names of the rivals for a cup: those nearest to the player in trophies, no two with the same avatar.
    std::vector<std::string> Nearest(int amount);
    // The trophies of the rival with this id, minus the player's trophies. Empty when no rival has this id.
    std::optional<int> LeadOf(const std::string& id);
    // Adds the trophies that a driver has won in the player's cup, if that driver is a rival.
    void Pay(const std::string& id, int trophies);

private:
    void Read();
    void Save() const;
    // Lets the rivals gain a day's trophies, and removes those who are no longer on the player's stretch.
    void Grow();
    // Adds new rivals until the group is full.
    void FillUp();
    void AskServer();
    std::vector<std::string> WhoIsAhead() const;
    void NoteWhoIsAhead();
    PlayerItemData* Find(const std::string& id);

    std::optional<RivalGroup> _group;  // empty until Read
};

}  // namespace vexa
