/*
 * Answers each known path with a fixed JSON text from a table; nothing is stored, so a score sent
 * to "/highscore/post" never appears in the lists, which stay empty.
 */
#include "server/SecondBackend.h"

#include "engine/base/Json.h"

namespace server {

static constexpr std::pair<std::string_view, std::string_view> answers[] = {
    {"/", "{}"},
    {"/user/login", "{}"},
    {"/user/me", R"({"User":{"Id":1},"Timestamp":"1970-01-01T00:00:00Z","Version":2})"},
    {"/user/update", "{}"},
    {"/highscore/post", "{}"},
    {"/highscore/list", R"({"Start":0,"Count":0,"Scores":[]})"},
    {"/highscore/list/me", R"({"Start":0,"Count":0,"Scores":[]})"},
    {"/highscore/rank/list", R"({"Start":0,"Count":0,"Scores":[]})"},
    {"/highscore/rank/list/me", R"({"Start":0,"Count":0,"Scores":[]})"},
    {"/events", R"({"CurrentEvent":null,"Events":[]})"},
    {"/servers", "[]"},
};

std::string SecondBackend::Answer(const std::string& path) {
    // Only the whole path matches: "/events/" finds nothing, and "/" doesn't stand for the paths
    // below it.
    for (const auto& [known, answer] : answers)
        if (path == known) return std::string(answer);
    return "";
}

}  // namespace server
