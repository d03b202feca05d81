#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "social/list/TeamData.h"

namespace vexa {

// A team's emblem, name and description, shown above the list of its members.
class TeamHeader : public Component {
public:
    Ref<Image> inspTeamEmblem, inspTeamFlag;
    Ref<Text> inspTeamNameLabel, inspTeamDescription, inspTeamTrophiesLabel;
    Ref<Text> inspTeamMembersOnlineCount;  // counts all members, online or not

    void Show(const TeamData& team);

    static void Describe(auto& type) {
        type.Field("inspTeamEmblem", &TeamHeader::inspTeamEmblem);
        type.Field("inspTeamFlag", &TeamHeader::inspTeamFlag);
        type.Field("inspTeamNameLabel", &TeamHeader::inspTeamNameLabel);
        type.Field("inspTeamDescription", &TeamHeader::inspTeamDescription);
        type.Field("inspTeamTrophiesLabel", &TeamHeader::inspTeamTrophiesLabel);
        type.Field("inspTeamMembersOnlineCount", &TeamHeader::inspTeamMembersOnlineCount);
    }
};

}  // namespace vexa
