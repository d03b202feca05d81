#pragma once

#include <string>
#include <string_view>

#include "protocol/Limits.h"
#include "protocol/Version.h"

namespace vexa {

// Names and ids that several features share.
struct Constants {
    using Text = std::string_view;

    static constexpr Text CLIENT_VERSION = ClientVersion;
    static inline std::string SERVER_VERSION;  // set by the handshake

    static constexpr Text ANDROID_PACKAGE_NAME = "com.skidmoor.game";
    static constexpr Text STORE_PAGE = "https://skidmoor.example/store?id=com.skidmoor.game";
    static constexpr Text SUPPORT_MAIL = "support@skidmoor.example";
    static constexpr Text ORVEL_WEB_HOME = "https://skidmoor.example/";  // the home page of the game's maker

    // Until the player has reached this rank, the game makes up all his rivals by itself. From then on, it also asks
    // the server for some.
    static constexpr int FAKED_RIVALS_RANK_LIMIT = 3;

    // How an on/off `Setting` is stored.
    static constexpr Text TRUE = "TRUE";
    static constexpr Text FALSE = "FALSE";

    static constexpr Text PLAYER_PREFS_LANGUAGE_CODE = "LanguageCode";

    static constexpr Text LEAGUE_AB = "ab";  // cups on trial, for an A/B test
    static constexpr Text LEAGUE_TUTORIAL = "tutorial";
    static constexpr Text LEAGUE_RALLY = "rally";
    static constexpr Text LEAGUE_STREET = "street";
    static constexpr Text LEAGUE_DRIFT = "drift";
    static constexpr Text LEAGUE_TOURING = "touring";
    static constexpr Text LEAGUE_DAILY = "daily";

    // Beginnings of text terms; an id follows.
    static constexpr Text TRACK_NAME_PATH = "Tracks and Cups/Track/Name/";
    static constexpr Text TRACK_DESCRIPTION_PATH = "Tracks and Cups/Track/Description/";
    static constexpr Text TRACK_THEME_NAME_PATH = "Tracks and Cups/Theme/Name/";
    static constexpr Text TRACK_TYPE_PATH = "Tracks and Cups/Track/Type/";
    static constexpr Text TRACK_DIFFICULTY_PATH = "General/Difficulty/";
    static constexpr Text SHOP_TITLE_PATH = "Menu/Shop/Title/";
    static constexpr Text CHEST_TYPE_PATH = "Chest/Type/";
    static constexpr Text CHEST_DESCRIPTION_PATH = "Chest/Description/";
    static constexpr Text PART_NAME_PATH = "Card/Part/Name/";
    static constexpr Text PART_DESCRIPTION_PATH = "Card/Part/Description/";
    static constexpr Text CAR_NAME_PATH = "Card/Car/Name/";
    static constexpr Text CAR_DESCRIPTION_PATH = "Card/Car/Description/";
    static constexpr Text BUNDLE_NAME_PATH = "Popup/Bundle/Name/";
    static constexpr Text TASK_DESCRIPTION_PATH = "Teams/Team Board/Tasks/";
    static constexpr Text TEAM_ROLES_PATH = "Teams/Roles/";

    static constexpr int MAX_AMOUNT_TEAM_MEMBERS = Limits::TeamMembers;

    // Named values that the player's record keeps: see PlayerModifier.
    static constexpr Text MODIFIER_EVENT_TICKET_GAIN_MODIFIER_ID = "EventTicketGain";
    static constexpr Text MODIFIER_SPECIAL_CHEST_ROTATION_MODIFIER_ID = "SpecialChestRotation";
    static constexpr Text MODIFIER_INTERSTITIAL_PROGRESS = "InterstitialProgress";
    static constexpr Text MODIFIER_COMMERCIAL_BREAKS_DISABLED = "CommercialBreaksDisabled";
    static constexpr Text MODIFIER_BUNDLE_PURCHASED = "BundlePurchased";

    // In its last EVENT_COOLDOWN_PERIOD seconds, a day's event takes no new hot laps: they would end too late.
    static constexpr int EVENT_COOLDOWN_PERIOD = 150;
    // Seconds from the end of one day's event to the next event.
    static constexpr int EVENT_PENDING_PERIOD = 60;

    // Where a reward came from, or what the player paid for.
    static constexpr Text RESOURCE_ITEM_TYPE_CUPCHEST = "cupChest";
    static constexpr Text RESOURCE_ITEM_TYPE_DAILYDEAL = "dailyDeal";
    static constexpr Text RESOURCE_ITEM_TYPE_COINPACK = "coinPack";
    static constexpr Text RESOURCE_ITEM_TYPE_GEMPACK = "gemPack";
    static constexpr Text RESOURCE_ITEM_TYPE_PREMIUMCHEST = "premiumChest";
    static constexpr Text RESOURCE_ITEM_TYPE_MEDALCARD = "medalCard";
    static constexpr Text RESOURCE_ITEM_TYPE_LOGINCALENDAR = "loginCalendar";
    static constexpr Text RESOURCE_ITEM_TYPE_EVENTRACE = "eventRace";
    static constexpr Text RESOURCE_ITEM_TYPE_CAREERPATH = "careerPath";
    static constexpr Text RESOURCE_ITEM_TYPE_FREECHEST = "freeChest";
    static constexpr Text RESOURCE_ITEM_TYPE_DAILYOBJECTIVE = "dailyObjective";
    static constexpr Text RESOURCE_ITEM_TYPE_TEAMSTATE = "teamState";
    static constexpr Text RESOURCE_ITEM_TYPE_CARDUPGRADE = "cardUpgrade";
    static constexpr Text RESOURCE_ITEM_TYPE_FBCONNECT = "fbConnect";
    static constexpr Text RESOURCE_ITEM_TYPE_STOREBUNDLE = "storeBundle";
    static constexpr Text RESOURCE_ITEM_TYPE_BONUSOFFERREWARD = "bonusOfferReward";
    static constexpr Text RESOURCE_ITEM_TYPE_EARLY_ACCESS_BUNDLE = "earlyAccessBundle";
    static constexpr Text RESOURCE_ITEM_TYPE_TICKETPACK = "ticketPack";
    static constexpr Text RESOURCE_ITEM_TYPE_PENDING_REWARD = "pendingReward";

    // No code uses the following names yet.
    static constexpr Text CLIENT_VERSION_KEY = "CLIENT_VERSION";
    static constexpr Text CLIENT_BUNDLE_VERSION_KEY = "CLIENT_BUNDLE_VERSION_KEY";
    static constexpr Text THEME_NAME_CANYON = "Canyon";
    static constexpr Text THEME_NAME_FOREST = "Forest";
    static constexpr Text GOOGLE_GAME_SERVICE_CONNECTED = "GOOGLE_GAME_SERVICE_CONNECTED";
    static constexpr Text USE_SCALING = "USE_SCALING";
    static constexpr Text ASPECT_RATIO = "ASPECT_RATIO";
    static constexpr Text TEAM_VIEW = "Teams/Team View/";
    static constexpr int EVENT_QUERY_COOLDOWN = 300;
    static constexpr Text RESOURCE_ITEM_TYPE_LEAGUERACE = "leagueRace";
    static constexpr Text RESOURCE_ITEM_TYPE_CARCUSTOMIZATION = "carCustomization";
};

}  // namespace vexa
