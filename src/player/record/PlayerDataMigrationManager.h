#pragma once

#include "player/record/PlayerData.h"

namespace vexa {

// Brings the record of an older version of the game up to date, one version after the other.
class PlayerDataMigrationManager {
public:
    // Runs the steps to all versions after `contentVersion`, the version with which the record was saved.
    PlayerData& Migrate(PlayerData& playerData, int contentVersion) const;
    // Marks all tutorials as done. For a player who isn't new, but whose statistics don't tell what he has learned.
    static void SkipTutorials(Statistics& statistics);

private:
    static void MigrateToContentVersion2(PlayerData& player);
    static void MigrateToContentVersion3(PlayerData& player);
    static void MigrateToContentVersion4(PlayerData& player);
    static void MigrateToContentVersion5(PlayerData& player);
    static void MigrateToContentVersion6(PlayerData& player);
    static void MigrateToContentVersion7(PlayerData& player);
    static void MigrateToContentVersion8(PlayerData& player);
    static void MigrateToContentVersion9(PlayerData& player);
    static void MigrateToContentVersion10(PlayerData& player);
    static void MigrateToContentVersion11(PlayerData& player);
    static void MigrateToContentVersion12(PlayerData& player);
};

}  // namespace vexa
