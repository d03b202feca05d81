#include "garage/GarageNews.h"

#include <algorithm>

#include "engine/base/Preferences.h"
#include "garage/CardUpgrade.h"
#include "garage/Fitting.h"
#include "player/record/PlayerData.h"

namespace vexa::GarageNews {

static constexpr const char* Known = "GarageKnown";

// A card is marked together with its level, so that its next level is news again.
static std::string MarkOf(const InventoryCardData& card) {
    return "," + card.Id + " " + std::to_string(card.StatLevel) + ",";
}

// Cars and fitted parts that could rise a level now, and parts that would make the racing car stronger.
static std::vector<std::string> Waiting() {
    std::vector<std::string> waiting;
    for (const auto& car : PlayerData::Self->Inventory.CarDatas)
        if (CardUpgrade::Of(*car).CanAfford) waiting.push_back(MarkOf(*car));
    for (const auto& parts : {NoticeableParts(), PartsToUpgrade()})
        for (const auto& part : parts) waiting.push_back(MarkOf(*part));
    return waiting;
}

int Count() { return static_cast<int>(Waiting().size()); }

bool IsNew() {
    return std::ranges::any_of(Waiting(), [known = Preferences::GetString(Known)](const std::string& mark) {
        return known.find(mark) == std::string::npos;
    });
}

// Cards that the player has seen stay known while he can't pay their upgrade, so that they are no news when he can
// again.
void MarkAsSeen() {
    const std::vector<std::string> waiting = Waiting();
    const std::string before = Preferences::GetString(Known);
    std::string known;
    const auto keep = [&](const auto& cards) {
        for (const auto& card : cards) {
            const std::string mark = MarkOf(*card);
            const bool wasKnown = before.find(mark) != std::string::npos;
            if (wasKnown || std::ranges::count(waiting, mark) > 0) known += mark;
        }
    };
    keep(PlayerData::Self->Inventory.CarDatas);
    keep(PlayerData::Self->Inventory.CarPartDatas);
    if (known != before) Preferences::Set(Known, known);
}

}  // namespace vexa::GarageNews
