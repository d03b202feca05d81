/*
 * Posts analytics events as JSON. OnStart publishes the instance and starts Launch, which loads
 * the stored data, waits a limited time for the device's two answers and then reports the start.
 * The public event functions all go through Send, which adds the time, lets GameEventDto build the
 * body and hands it to Post. Events that come before the data is loaded or after OnDestroyed are
 * dropped, not queued.
 */
#include "services/ostrel/Api.h"

#include "backend/OrvelHTTPManager.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/OrvelDebug.h"
#include "core/values/TheOne.h"
#include "engine/base/Application.h"

namespace vexa::Ostrel {

// At the start, the device is asked for the referrer (what brought the player here) and for the advertising id.
static constexpr int Questions = 2;
// The longest wait in Launch, which looks for the answers every tenth of a second, so about 50
// times.
static constexpr float SecondsForAnswers = 5;

// Multiplies before it cuts to a whole number, which keeps the fraction of a second: 12.5 becomes
// 12500, not 12000.
static std::int64_t Milliseconds() { return static_cast<std::int64_t>(Time::UnixNow() * 1000); }

static HttpRequest RequestFor(const std::string& url, const std::string& body) {
    HttpRequest request;
    request.Url = url;
    request.Method = "POST";
    request.Headers = {{"Content-Type", "application/json"}};
    request.Body = body;
    request.TrustedCertificate = OrvelHTTPManager::TrustedCertificate;
    return request;
}

std::function<void(const std::string&, const std::string&)> Api::Post = [](const std::string& url,
                                                                           const std::string& body) {
    // The answer is ignored, so an event that fails to arrive isn't sent again.
    const auto call = Http::Send(RequestFor(url, body), [](const HttpAnswer&) {});
    if (Application::IsQuitting()) call->Wait(0.5);  // else the last event would never be sent
};

std::function<std::unique_ptr<DeviceProvider>()> Api::MakeDevice = [] {
    return std::make_unique<LocalDeviceProvider>();
};

void Api::Begin() { TheOne<Api>("Ostrel"); }

void Api::OnStart() {
    _instance = this;
    // Launch uses the device right away, so it must exist before the routine starts.
    _device = MakeDevice();
    Start(Launch());
}

Routine Api::Launch() {
    // Taken before the wait, so the start event carries the moment of the start and not that of
    // its sending. A new installation also gets it as its InstallTimeStamp.
    const std::int64_t startTimeStamp = Milliseconds();
    _data = OstrelData::Load(gameId, startTimeStamp);
    // An answer may come after this component is gone; both callbacks test this Ref before they
    // touch anything.
    const Ref<Api> self = this;
    _device->FetchReferrer([self](const std::string& referrer) {
        if (!self) return;
        // Empty answers count too. LocalDeviceProvider gives both at once, so `_answers` is
        // already 2 and the loop below doesn't wait at all.
        ++self->_answers;
        // An empty answer leaves the referrer of an earlier start in place.
        if (!referrer.empty()) self->_data.Referrer = referrer;
        self->_data.Save();
    });
    _device->RequestAdvertisingId([self](const std::string& id, bool mayTrack) {
        if (!self) return;
        ++self->_answers;
        // Unlike the referrer, the id is overwritten even by an empty text, so a stored id
        // disappears once tracking isn't allowed.
        self->_data.AdId = mayTrack ? id : "";
        self->_data.Save();
    });
    // Waits so that the first event can carry both answers. One that comes later is still stored
    // by its callback and goes out with the events after it.
    for (float left = SecondsForAnswers; _answers < Questions && left > 0; left -= 0.1f) co_await RealSeconds(0.1f);
    if (_answers < Questions)
        OrvelDebug::LogError("Ostrel Timeout fetching referrerdata and adid. Referrer: " + _data.Referrer +
                             " , Adid: " + _data.AdId);
    // Sessions counts the starts before this one: the first start sends AppInstalled, the second
    // AppStarted with Sessions 1. It is therefore raised only after the event is sent.
    if (_data.Sessions == 0)
        Send("AppInstalled", {}, {}, startTimeStamp);
    else
        Send("AppStarted", {{"Sessions", _data.Sessions}}, {}, startTimeStamp);
    ++_data.Sessions;
    _data.Save();
}

void Api::OnDestroyed() {
    // Must precede the reset of `_instance`, without which Send returns at once.
    Send("AppQuit", {{"SessionLengthInSeconds", Time::UnscaledNow()}});
    _instance = nullptr;
}

std::string Api::GetUrl() {
    if (EventsBaseUrl.empty()) return EnvironmentSettings::Active().GameServerAddress() + Endpoints::GAME_EVENTS;
    // An address set from outside is used without Endpoints::GAME_EVENTS; only a missing slash is
    // added at its end.
    return EventsBaseUrl + (EventsBaseUrl.ends_with('/') ? "" : "/");
}

void Api::Send(const char* type, Json::Members data, Extra extra, std::int64_t timeStamp) {
    if (!_instance || _instance->_data.PlayerId.empty()) return;  // the analytics haven't started yet, or have ended
    GameEventDto event{type, timeStamp ? timeStamp : Milliseconds(), Json::Object(std::move(data))};
    for (auto& [key, value] : extra) event.Data.Set(key, std::move(value));
    // The body is built from the data as it stands now, so an id or referrer learned later doesn't
    // change this event.
    const std::string body = event.HandlePostData(_instance->_data);
    if (_instance->debugLogging) Log("Ostrel " + GetUrl() + " " + body);
    Post(GetUrl(), body);
}

void Api::AdWatched(const std::string& placement, double revenue, double lifetimeRevenue, Extra extra) {
    Send("AdWatched", {{"Placement", placement}, {"Revenue", revenue}, {"LifetimeRevenue", lifetimeRevenue}},
         std::move(extra));
}
// The price goes out as Revenue, the key that AdWatched and IapPurchaseFailed use too, so only the
// event's type tells these amounts apart.
void Api::IapPurchased(const std::string& productId, double price, Extra extra) {
    Send("IapPurchased", {{"ProductId", productId}, {"Revenue", price}}, std::move(extra));
}
void Api::IapPurchaseFailed(const std::string& productId, double price, const std::string& reason, Extra extra) {
    Send("IapPurchaseFailed", {{"ProductId", productId}, {"Revenue", price}, {"Reason", reason}}, std::move(extra));
}
void Api::IapPurchaseCancelledOnPurpose(const std::string& productId, Extra extra) {
    Send("IapPurchaseCancelledOnPurpose", {{"ProductId", productId}}, std::move(extra));
}
void Api::IapPurchaseCancelledTryingAgain(const std::string& productId, Extra extra) {
    Send("IapPurchaseCancelledTryingAgain", {{"ProductId", productId}}, std::move(extra));
}
void Api::LevelStarted(const std::string& levelId, Extra extra) {
    Send("LevelStarted", {{"LevelId", levelId}}, std::move(extra));
}
void Api::LevelFinished(const std::string& levelId, Extra extra) {
    Send("LevelFinished", {{"LevelId", levelId}}, std::move(extra));
}
// The name travels inside the data; the type stays "CustomEvent" whatever the name is.
void Api::CustomEvent(const std::string& name, Extra extra) { Send("CustomEvent", {{"Name", name}}, std::move(extra)); }

}  // namespace vexa::Ostrel
