#include "engine/base/Preferences.h"

#include "engine/base/Application.h"
#include "engine/base/CopiedFile.h"
#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/base/text/Json.h"

namespace engine {

namespace {

// One file of keys and values. A copy lies beside it, as the player's login mustn't get lost.
class Store {
public:
    Store(const char* name, bool isSecret) : _name(name), _isSecret(isSecret) {}

    // The first call reads the file.
    Json& Values() {
        if (_isRead) return _values;
        _isRead = true;
        _values = Json::Object();
        CopiedFile::Content stored = File().Read(&Json::IsObject);
        if (stored.Value.IsObject()) {
            _dirty = !stored.IsWhole;  // if the file or its copy is missing, the next Save writes both
            _values = std::move(stored.Value);
        }
        return _values;
    }

    void Change(std::string_view key, Json value) {
        if (Values().Has(key) && Values()[key] == value) return;
        Values().Set(key, std::move(value));
        _dirty = true;
    }

    void Remove(std::string_view key) {
        if (!Values().Has(key)) return;
        Values().Remove(key);
        _dirty = true;
    }

    void Clear() {
        Values() = Json::Object();
        _dirty = true;
    }

    void Save() {
        const bool mayTryLater = !Application::IsQuitting();
        if (!_dirty || (mayTryLater && Time::UnscaledNow() < _nextTry)) return;
        constexpr bool indented = true;
        if (File().Write(_values.Text(indented)))
            _dirty = false;
        else
            _nextTry = Time::UnscaledNow() + SecondsBetweenTries;
    }

    // Drops all values, also those that aren't saved yet. The next call of Values reads the file again.
    void Reload() {
        _isRead = false;
        _dirty = false;
        _nextTry = 0;
    }

private:
    static constexpr double SecondsBetweenTries = 5;  // while the disk is full

    CopiedFile File() const { return CopiedFile(Files::Data() / _name, _isSecret); }

    const char* _name;
    bool _isSecret;
    bool _isRead = false;
    bool _dirty = false;
    double _nextTry = 0;
    Json _values;
};

constexpr bool Open = false, Secret = true;  // a secret file can be read by its owner only
Store settings("preferences.json", Open);
Store secrets("secrets.json", Secret);

}  // namespace

bool Preferences::Has(std::string_view key) { return settings.Values().Has(key); }

std::string Preferences::GetString(std::string_view key, std::string_view otherwise) {
    const Json& value = settings.Values()[key];
    return value.IsString() ? value.AsString() : std::string(otherwise);
}

int Preferences::GetInt(std::string_view key, int otherwise) {
    return static_cast<int>(settings.Values()[key].AsInt(otherwise));
}

std::int64_t Preferences::GetTime(std::string_view key) { return settings.Values()[key].AsInt(); }

float Preferences::GetFloat(std::string_view key, float otherwise) {
    return static_cast<float>(settings.Values()[key].AsNumber(static_cast<double>(otherwise)));
}

void Preferences::Set(std::string_view key, std::string_view value) { settings.Change(key, Json(value)); }
void Preferences::Set(std::string_view key, int value) { settings.Change(key, Json(value)); }
void Preferences::Set(std::string_view key, std::int64_t value) { settings.Change(key, Json(value)); }
void Preferences::Set(std::string_view key, float value) { settings.Change(key, Json(static_cast<double>(value))); }
void Preferences::Delete(std::string_view key) { settings.Remove(key); }

void Preferences::DeleteAll() {
    settings.Clear();
    secrets.Clear();
}

void Preferences::Save() {
    settings.Save();
    secrets.Save();
}

void Preferences::Reload() {
    settings.Reload();
    secrets.Reload();
}

std::string Preferences::GetSecret(std::string_view key) { return secrets.Values()[key].AsString(); }
void Preferences::SetSecret(std::string_view key, std::string_view value) { secrets.Change(key, Json(value)); }

}  // namespace engine
