#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

// A career rank's picture and name.
struct RankAssetData {
    Sprite BaseSprite;
    int RankNumber = 0;  // among the ranks of the same name

    std::string Name() const;
    std::string FullName() const;  // "Rookie 3"
    // The picture of RankNumber. Only the numbers from 1 to 5 have one; for others it is empty.
    Sprite NumeralSprite() const;

    static void Describe(auto& type) {
        type.Field("BaseSprite", &RankAssetData::BaseSprite);
        type.Field("RankNumber", &RankAssetData::RankNumber);
        type.Field("RankNameTranslationKey", &RankAssetData::_rankNameTranslationKey);
    }

private:
    std::string _rankNameTranslationKey;
};

// How a product that is bought with money looks.
struct IapAssetData {
    std::string Id;
    Sprite Icon;
    std::string LocalisationKey;

    static void Describe(auto& type) {
        type.Field("Id", &IapAssetData::Id);
        type.Field("Icon", &IapAssetData::Icon);
        type.Field("LocalisationKey", &IapAssetData::LocalisationKey);
    }
};

// The pictures and colours that screens all over the game share. Avatars and emblems are found by their
// sprite's name, flags by the country code at the end of that name.
struct SpriteCatalog {
    std::vector<Sprite> Avatars, FlagSprites, PlayerLeagueFrameSprites;
    std::vector<Sprite> TeamEmblems;
    std::vector<Sprite> ButtonBackgrounds;
    Sprite SoftCurrencyIcon, HardCurrencyIcon, TicketCurrencyIcon;
    Sprite SoftCurrencyBG, HardCurrencyBG, TicketCurrencyBG;
    Color SoftCurrencyColor, HardCurrencyColor, TicketCurrencyColor, CosmeticsCurrencyColor;
    Color SoftCurrencyLightColor, HardCurrencyLightColor, TicketCurrencyLightColor;
    Color SoftCurrencyShadowColor, HardCurrencyShadowColor, TicketCurrencyShadowColor, CosmeticsCurrencyShadowColor;
    Color ChestShadowColor;
    Sprite TrophyIcon, ChestPointsIcon, SilverChestIcon, GoldChestIcon, MedalIcon, LootBoxEmptyIcon;
    std::vector<Sprite> ItemRaceInfoTrackThemeSprites, ItemRaceInfoRaceTypeSprites, NumeralSprites;
    std::vector<RankAssetData> RankAssets;
    std::vector<Sprite> ScoreFeedbackIcons;
    Sprite CosmeticsCardIcon, CosmeticsCardBG;
    std::vector<Sprite> BoardTierIcons;
    std::vector<Sprite> PlacementIcons;
    std::vector<IapAssetData> IapVisualDatas;
    // Not used yet. The icon of coins in the game is SoftCurrencyIcon, and HardCurrencyIcon is the icon of gems.
    Sprite CoinIcon, GemIcon, ExpIcon, AdCoinIcon, AdGemIcon, AdTicketIcon;
    Sprite CoinShopItemBG, GemShopItemBG, TicketShopItemBG, ChestShopItemBG;  // not used yet
    Sprite MilestonePointIcon;

    // The avatar of the signed-in player.
    const Sprite& CurrentAvatar();
    // Called when the player has chosen his avatar, so that CurrentAvatar needn't look for it.
    void SetCurrentAvatar(Sprite avatar) { _currentAvatar = std::move(avatar); }
    const Sprite& CurrentFlag() const;

    // `rank` counts all ranks, from 0. A number above the last rank's gives the last rank.
    const RankAssetData& GetRank(int rank) const;
    // Each of these four functions returns the first entry of its list when the code or id is unknown.
    const Sprite& GetPlayerAvatar(const std::string& avatarCode) const;
    const Sprite& GetPlayerFlag(const std::string& countryCode) const;
    const Sprite& GetTeamEmblem(const std::string& code) const;
    const IapAssetData& GetIapVisualData(const std::string& iapAssetId) const;

    bool HasFlag(const std::string& codeInCapitals) const;  // a country's code, such as "DE"
    int GetTeamEmblemIndex(const std::string& code) const;  // 0 without a code, -1 for an unknown one
    const Sprite& GetCurrencyIconSprite(const std::string& currencyId) const;
    const Color& GetCurrencyColor(const std::string& currencyId) const;
    const Sprite& GetBoardTierIcon(int boardTier) const;

    static void Describe(auto& type) {
#define FIELD(Name) type.Field(#Name, &SpriteCatalog::Name)
        FIELD(Avatars), FIELD(FlagSprites), FIELD(PlayerLeagueFrameSprites), FIELD(TeamEmblems);
        FIELD(ButtonBackgrounds);
        FIELD(SoftCurrencyIcon), FIELD(HardCurrencyIcon), FIELD(TicketCurrencyIcon);
        FIELD(SoftCurrencyBG), FIELD(HardCurrencyBG), FIELD(TicketCurrencyBG);
        FIELD(SoftCurrencyColor), FIELD(HardCurrencyColor), FIELD(TicketCurrencyColor), FIELD(CosmeticsCurrencyColor);
        FIELD(SoftCurrencyLightColor), FIELD(HardCurrencyLightColor), FIELD(TicketCurrencyLightColor);
        FIELD(SoftCurrencyShadowColor), FIELD(HardCurrencyShadowColor), FIELD(TicketCurrencyShadowColor);
        FIELD(CosmeticsCurrencyShadowColor), FIELD(ChestShadowColor);
        FIELD(TrophyIcon), FIELD(ChestPointsIcon), FIELD(SilverChestIcon), FIELD(GoldChestIcon), FIELD(MedalIcon);
        FIELD(LootBoxEmptyIcon), FIELD(ItemRaceInfoTrackThemeSprites), FIELD(ItemRaceInfoRaceTypeSprites);
        FIELD(NumeralSprites), FIELD(RankAssets), FIELD(ScoreFeedbackIcons), FIELD(CosmeticsCardIcon);
        FIELD(CosmeticsCardBG), FIELD(BoardTierIcons), FIELD(PlacementIcons), FIELD(IapVisualDatas);
        FIELD(CoinIcon), FIELD(GemIcon), FIELD(ExpIcon), FIELD(AdCoinIcon), FIELD(AdGemIcon), FIELD(AdTicketIcon);
        FIELD(CoinShopItemBG), FIELD(GemShopItemBG), FIELD(TicketShopItemBG), FIELD(ChestShopItemBG);
        FIELD(MilestonePointIcon);
#undef FIELD
    }

private:
    Sprite _currentAvatar;
};

}  // namespace vexa
