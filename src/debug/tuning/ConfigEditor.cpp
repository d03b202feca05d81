/*
 * Requests balance tables over HTTP and hands them to a component of the running game. The answer
 * arrives later in a callback, which asks again after an error, reports a failure, or passes the
 * body on to be parsed and then stored. Parsing and storing are linked by one list of unreadable
 * entries: if it holds anything, the target keeps its earlier values.
 */
#include "debug/tuning/ConfigEditor.h"

#include "backend/GameConfig.h"
#include "backend/OrvelHTTPManager.h"
#include "core/popups/InGameNotificationPanel.h"
#include "core/values/EnvironmentSettings.h"
#include "debug/tuning/OrvelConfigOverride.h"
#include "protocol/Version.h"

namespace vexa {

static constexpr int maxRetries = 20;
static constexpr float RetryTime = 0.1f;  // seconds between two tries

static void Tell(const std::string& message) {
    Log(message);
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowNonTranslatedNotification(message);
}

// Fetches the values that a developer tries out: from the server that he has named for them, or from the game server.
void ConfigEditor::GetDevConfigs(OrvelConfigOverride& target, int retryCount) {
    HttpRequest request;
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    request.Url =
        (settings.ConfigServer.empty() ? settings.GameServerAddress() : settings.ConfigServer) + Endpoints::DEV_CONFIG;
    request.Headers = {{"Content-Type", "application/json"}, {"x-client-version", std::string(ClientVersion)}};
    // The certificate goes with the game server's address; a server named in the settings is asked
    // without it.
    if (settings.ConfigServer.empty()) request.TrustedCertificate = OrvelHTTPManager::TrustedCertificate;
    Http::Send(std::move(request), [target = Ref(&target), retryCount](const HttpAnswer& answer) {
        // The target can be destroyed while the request is under way, which ends the retries too.
        if (!target) return;
        // The first request has count 0 and the last retry has count 20, so at most 21 requests go
        // out, with pauses of 2 seconds in all between them.
        if (answer.State == HttpState::Error && retryCount < maxRetries) {
            target->After(RetryTime, [target, retryCount] { GetDevConfigs(*target, retryCount + 1); });
            return;
        }
        if (!answer.IsSuccess())
            return Tell("No values came: " +
                        (answer.Message.empty() ? "status " + std::to_string(answer.Status) : answer.Message));
        ConfigCallback(*target, DeserializeHttpResponse(answer.Body));
    });
}

// A body that isn't JSON and a table with unreadable entries both end up in `Unreadable`, so the
// caller has one list to check.
Result<ConfigDTO> ConfigEditor::DeserializeHttpResponse(const std::string& body) {
    Result<ConfigDTO> result;
    const ParsedJson parsed = ParseJson(body);
    if (parsed)
        FromJson(parsed.Value, result.Data, &result.Unreadable);
    else
        result.Unreadable.push_back(parsed.Error);
    return result;
}

void ConfigEditor::ConfigCallback(OrvelConfigOverride& target, const Result<ConfigDTO>& result) {
    if (!result.Unreadable.empty()) return Tell("The values can't be read: " + result.Unreadable.front());
    // Stored even when `AllowOverride` is false; the running game then keeps its own tables.
    target.Override = result.Data;
    if (target.AllowOverride) GameConfig::Initialize(target.Override);
    Tell(target.AllowOverride ? "The game goes on with these values" : "The values are here");
}

}  // namespace vexa
