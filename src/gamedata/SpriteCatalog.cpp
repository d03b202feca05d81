/*
 * Looks up shared pictures, colours and ranks in the catalog's lists. Lookups by name go through
 * FindOrFirst and those by rank or tier clamp the number, so an unknown key still gives an entry
 * while the list has one. CurrentAvatar and CurrentFlag first ask SignedInPlayer for a code and
 * then use the same lookups. Many results are references into the catalog, so changing a list can
 * leave them dangling.
 */
#include "gamedata/SpriteCatalog.h"

#include <algorithm>

#include "core/ports/SignedInPlayer.h"
#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

std::string RankAssetData::Name() const {
    return Localization::Translate("Career/Career/Rank/" + _rankNameTranslationKey);
}

std::string RankAssetData::FullName() const { return Name() + " " + std::to_string(RankNumber); }

Sprite RankAssetData::NumeralSprite() const {
    const std::vector<Sprite>& numerals = MasterCatalog::SpriteCatalog().NumeralSprites;
    // A RankNumber of 0 wraps to a huge index here, which does no harm because the range is
    // checked before the index is used. 3 gives numerals[2].
    const auto index = static_cast<std::size_t>(RankNumber - 1);
    constexpr int HighestNumber = 5;  // a name has up to five ranks: "Rookie 1" to "Rookie 5"
    return RankNumber >= 1 && RankNumber <= HighestNumber && index < numerals.size() ? numerals[index] : "";
}

const Sprite& SpriteCatalog::CurrentAvatar() {
    const std::string code = Ask<SignedInPlayer>().Avatar();  // an avatar's code is the name of its sprite
    // The last answer is kept, so that the list is searched only when the player has changed his avatar.
    const bool isUpToDate = !_currentAvatar.empty() && _currentAvatar == code;
    // An unknown code keeps the first avatar's name, which differs from the code, so the next call
    // searches again.
    if (!isUpToDate) _currentAvatar = GetPlayerAvatar(code);
    return _currentAvatar;
}

const Sprite& SpriteCatalog::CurrentFlag() const { return GetPlayerFlag(Ask<SignedInPlayer>().CountryCode()); }

// The first match, or else the first of all.
template <class T>
static const T& FindOrFirst(const std::vector<T>& items, auto matches) {
    // Static, because the caller gets a reference that must outlive this call even when the list
    // is empty.
    static const T none{};
    const auto found = std::ranges::find_if(items, matches);
    return found != items.end() ? *found : items.empty() ? none : items.front();
}

const RankAssetData& SpriteCatalog::GetRank(int rank) const {
    const int last = static_cast<int>(RankAssets.size()) - 1;
    // With 20 ranks, 25 gives entry 19 and -3 gives entry 0. An empty list makes `last` -1; max
    // keeps the clamp's bounds in order, and at(0) then throws.
    return RankAssets.at(static_cast<std::size_t>(std::clamp(rank, 0, std::max(0, last))));
}

const Sprite& SpriteCatalog::GetPlayerAvatar(const std::string& avatarCode) const {
    return FindOrFirst(Avatars, [&](const Sprite& avatar) { return avatar == avatarCode; });
}

static std::string Upper(std::string text) {
    for (char& letter : text)
        if (letter >= 'a' && letter <= 'z') letter -= 'a' - 'A';
    return text;
}

const Sprite& SpriteCatalog::GetPlayerFlag(const std::string& countryCode) const {
    const std::string code = Upper(countryCode);
    // Both sides are in capitals, so "de" finds "UI_flag_DE".
    return FindOrFirst(FlagSprites, [&](const Sprite& flag) { return !code.empty() && Upper(flag).ends_with(code); });
}

bool SpriteCatalog::HasFlag(const std::string& codeInCapitals) const {
    // Compares the whole name and its case, unlike GetPlayerFlag: "de" doesn't find "UI_flag_DE".
    return std::ranges::count(FlagSprites, "UI_flag_" + codeInCapitals) > 0;
}

const Sprite& SpriteCatalog::GetTeamEmblem(const std::string& code) const {
    return FindOrFirst(TeamEmblems, [&](const Sprite& emblem) { return emblem == code; });
}

const IapAssetData& SpriteCatalog::GetIapVisualData(const std::string& iapAssetId) const {
    return FindOrFirst(IapVisualDatas, [&](const IapAssetData& visual) { return visual.Id == iapAssetId; });
}

int SpriteCatalog::GetTeamEmblemIndex(const std::string& code) const {
    if (code.empty()) return 0;  // none is chosen yet: the first is offered
    const auto found = std::ranges::find(TeamEmblems, code);
    return found == TeamEmblems.end() ? -1 : static_cast<int>(found - TeamEmblems.begin());
}

const Sprite& SpriteCatalog::GetCurrencyIconSprite(const std::string& currencyId) const {
    if (currencyId == Gval::CURRENCY_HARD) return HardCurrencyIcon;
    // Soft currency is also the answer for an unknown id.
    return currencyId == Gval::CURRENCY_TICKET ? TicketCurrencyIcon : SoftCurrencyIcon;
}

const Color& SpriteCatalog::GetCurrencyColor(const std::string& currencyId) const {
    if (currencyId == Gval::CURRENCY_HARD) return HardCurrencyColor;
    return currencyId == Gval::CURRENCY_TICKET ? TicketCurrencyColor : SoftCurrencyColor;
}

const Sprite& SpriteCatalog::GetBoardTierIcon(int boardTier) const {
    const int last = static_cast<int>(BoardTierIcons.size()) - 1;
    // Clamped as in GetRank: with 4 icons, tier 7 gives entry 3.
    return BoardTierIcons.at(static_cast<std::size_t>(std::clamp(boardTier, 0, std::max(0, last))));
}

}  // namespace vexa
