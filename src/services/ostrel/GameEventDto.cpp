#include "services/ostrel/GameEventDto.h"

#include "engine/base/Application.h"

namespace vexa::Ostrel {

static void RemoveEmptyTexts(Json& object) {
    std::erase_if(object.Fields(), [](const auto& field) { return field.second == Json(""); });
}

std::string GameEventDto::HandlePostData(const OstrelData& from) const {
    Json data = Data;
    RemoveEmptyTexts(data);
    Json event = Json::Object({{"Type", Type},
                               {"TimeStamp", TimeStamp},
                               {"AdId", from.AdId},
                               {"PlayerId", from.PlayerId},
                               {"GameId", from.GameId},
                               {"GameVersion", Application::Version()},
                               {"InstallTimeStamp", from.InstallTimeStamp},
                               {"Referrer", from.Referrer},
                               {"Data", std::move(data)}});
    RemoveEmptyTexts(event);
    return event.Text();
}

}  // namespace vexa::Ostrel
