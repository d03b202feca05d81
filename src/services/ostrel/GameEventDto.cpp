/*
 * Builds the JSON text that is posted for an event. HandlePostData cleans a copy of the event's
 * data, wraps it together with the ids of the installation, cleans the whole and finally puts real
 * language codes into the text.
 */
#include "services/ostrel/GameEventDto.h"

#include "engine/base/Application.h"

namespace vexa::Ostrel {

// Looks only at the object's own fields and not into nested ones, which is why HandlePostData
// calls it for the data and again for the whole event.
static void RemoveEmptyTexts(Json& object) {
    std::erase_if(object.Fields(), [](const auto& field) { return field.second == Json(""); });
}

static void Replace(std::string& text, std::string_view from, std::string_view to) {
    // The search goes on behind the inserted text, so a replacement that contains `from` can't
    // cause an endless loop.
    for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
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
    std::string text = event.Text();
    // Some events name a language by an identifier, which can't contain a hyphen. Here such an identifier is replaced
    // by the language's real code.
    Replace(text, "thisShouldBeENHyphenUS", "en-US");
    // Working on the finished text reaches keys as well as values, at any depth.
    Replace(text, "thisShouldBeZHHyphenCN", "zh-CN");
    return text;
}

}  // namespace vexa::Ostrel
