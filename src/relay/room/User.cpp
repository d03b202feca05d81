#include "relay/room/User.h"

#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "engine/base/Random.h"
#include "player/record/PlayerData.h"

namespace vexa::relay {

User& User::Me() {
    static User me = [] {
        User made;
        made.Id = Random::Shared().Range(100, 10000);
        made.Region = "EU";
        made.Version = Application::Version();
        made.UserData = Json::Object();
        made.PublicUsername = Localization::Translate("Menu/New Driver");
        if (!PlayerData::Self) return made;
        const PlayerProfile& profile = PlayerData::Self->Profile;
        made.UserName = profile.Id;
        if (!profile.Name.empty()) made.PublicUsername = profile.Name;
        made.CountryCode = profile.CountryCode;
        made.UserData.Set("CarBuild", ToJson(PlayerData::Self->PlayerBuilds.ActiveBuild()));
        made.UserData.Set("Avatar", profile.Avatar);
        made.UpdateRatings();
        return made;
    }();
    return me;
}

void User::UpdateRatings() {
    if (!PlayerData::Self) return;
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    const std::string driven = build && build->Car ? build->Car->Id : "";
    SkillRating = VeterancyRating = 0;
    for (const auto& car : PlayerData::Self->Inventory.CarDatas) {
        VeterancyRating += car->Trophies;
        if (car->Id == driven) SkillRating = car->Trophies;
    }
}

std::string User::ToString() const { return "#" + std::to_string(Id) + " (" + PublicUsername + ")"; }

}  // namespace vexa::relay
