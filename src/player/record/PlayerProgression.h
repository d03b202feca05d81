#pragma once

#include "protocol/PlayerRecords.h"

namespace vexa {

// A named value that features keep with the player: a flag, a counter or a time.
struct PlayerModifier {
    std::string Id;
    double Value = 0;

    static void Describe(auto& type) {
        type.Field("Id", &PlayerModifier::Id);
        type.Field("Value", &PlayerModifier::Value);
    }
};

struct PlayerProgression {
    int CareerTrophies = 0;
    int Rank = 0;
    int Experience = 0;
    int Level = 0;  // from 1 on; 0 only until a record is read
    std::vector<PlayerModifier> Modifiers;
    std::vector<LeagueProgressDTO> LeaguesProgression;  // one entry, shared by all leagues
    ChestListProgressionDTO ChestListProgression;       // unused: kept for stored records

    bool IsMaxLevel() const;
    float ProgressToNextLevel() const;  // 0..1

    // All leagues share one count of trophies, so `leagueId` makes no difference.
    void IncrementTrophies(const std::string& leagueId, int amount);
    // Unused: purchases don't change the difficulty.
    void ApplyPurchaseDifficultyChange() {}

    // Several modifiers may share an id; the first one counts.
    PlayerModifier* GetModifier(std::string_view id);
    bool HasModifier(std::string_view id) { return GetModifier(id) != nullptr; }
    void AddModifier(std::string_view id, double value) { Modifiers.push_back({std::string(id), value}); }
    void RemoveModifier(std::string_view id);

    static void Describe(auto& type) {
        type.Field("CareerTrophies", &PlayerProgression::CareerTrophies);
        type.Field("Rank", &PlayerProgression::Rank);
        type.Field("Experience", &PlayerProgression::Experience);
        type.Field("Level", &PlayerProgression::Level);
        type.Field("Modifiers", &PlayerProgression::Modifiers);
        type.Field("LeaguesProgression", &PlayerProgression::LeaguesProgression);
        type.Field("ChestListProgression", &PlayerProgression::ChestListProgression);
    }
};

}  // namespace vexa
