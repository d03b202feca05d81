#pragma once

#include <functional>
#include <memory>
#include <string>

#include "gamedata/CarPartBuild.h"

namespace vexa {

struct GhostData;
class PlayerData;

// Somebody to race against: generated for a cup, a ghost of an event, or a member of an online room.
struct OpponentData {
    std::string UserId;
    std::string Name;
    std::string ClanName;  // of his team
    std::string Avatar;
    std::string CountryCode;
    // The rank in the career. Members of an online room don't tell their rank: for them, Rank is the same as
    // CarTrophies.
    int Rank = 0;
    bool VIP = false;
    bool Bot = false;     // driven by the game, not by a person
    int CarTrophies = 0;  // won with the car that he drives
    int Trophies = 0;     // won with all his cars
    CarPartBuild Build;
    int StartingSlot = 0;                        // the place at the start of an online race, from 0
    std::shared_ptr<vexa::GhostData> GhostData;  // the recorded lap; null unless this is a ghost
    float Time = 0;                              // seconds of the recorded lap
    int EventPosition = 0;                       // place in a daily event
    int PoolSize = 0;                            // drivers in that event

    OpponentData() = default;
    // The opponent is `player` himself, in the car that he drives now. CarTrophies and Trophies stay 0: only online
    // rooms need them.
    explicit OpponentData(const PlayerData& player);

    // The reward tier for EventPosition among PoolSize drivers; worked out once.
    int EventTier() const;

    static void Describe(auto& type) {
        type.Field("UserId", &OpponentData::UserId);
        type.Field("Name", &OpponentData::Name);
        type.Field("ClanName", &OpponentData::ClanName);
        type.Field("Avatar", &OpponentData::Avatar);
        type.Field("CountryCode", &OpponentData::CountryCode);
        type.Field("Rank", &OpponentData::Rank);
        type.Field("VIP", &OpponentData::VIP);
        type.Field("Bot", &OpponentData::Bot);
        type.Field("CarTrophies", &OpponentData::CarTrophies);
        type.Field("Trophies", &OpponentData::Trophies);
        type.Field("Build", &OpponentData::Build);
        type.Field("StartingSlot", &OpponentData::StartingSlot);
        type.Field("Time", &OpponentData::Time);
        type.Field("EventPosition", &OpponentData::EventPosition);
        type.Field("PoolSize", &OpponentData::PoolSize);
    }

private:
    mutable int _eventTier = -1;  // -1 until it is asked for
};

}  // namespace vexa
