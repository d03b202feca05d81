#include "engine/base/Preferences.h"

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace engine {

namespace {

// One file of keys and values, with a copy beside it: the player's account is in there, and a file that got damaged or
// lost must not cost it.
class Store {
public:
    Store(const char* name, bool secret) : _name(name), _secret(secret) {}

    Json& Values() {
        if (_read) return _values;
        _read = true;
        _values = Json::Object();
        const std::filesystem::path file = File(), copy = Copy();
        if (std::filesystem::exists(file)) {
            Json stored = Files::ReadJson(file);
            if (stored.IsObject()) {
                _dirty = !std::filesystem::exists(copy);
                return _values = std::move(stored);
            }
            const std::filesystem::path aside = Aside();
            std::error_code ignored;
            std::filesystem::rename(file, aside, ignored);
            LogWarning("The game goes on with the last copy of its settings; the damaged ones are kept in " +
                       aside.string());
        }
        if (!std::filesystem::exists(copy)) return _values;
        Json copied = Files::ReadJson(copy);
        if (copied.IsObject()) _values = std::move(copied);
        _dirty = true;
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
        if (!_dirty || Time::UnscaledNow() < _nextTry) return;
        const std::string text = _values.Text(true);
        if (LastingFile::Write(File(), text, _secret) && Files::Write(Copy(), text, _secret))
            _dirty = false;
        else
            _nextTry = Time::UnscaledNow() + SecondsBetweenTries;
    }

    void Reload() {
        _read = false;
        _dirty = false;
        _nextTry = 0;
    }

    std::filesystem::path Aside() const { return File().string() + ".damaged"; }

private:
    static constexpr double SecondsBetweenTries = 5;  // while the disk is full

    std::filesystem::path File() const { return Files::Data() / _name; }
    std::filesystem::path Copy() const { return File().string() + ".copy"; }

    const char* _name;
    bool _secret;
    bool _read = false;
    bool _dirty = false;
    double _nextTry = 0;
    Json _values;
};

Store settings("preferences.json", false);
Store secrets("secrets.json", true);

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

std::filesystem::path Preferences::DamagedFile() { return settings.Aside(); }

std::string Preferences::GetSecret(std::string_view key) { return secrets.Values()[key].AsString(); }
void Preferences::SetSecret(std::string_view key, std::string_view value) { secrets.Change(key, Json(value)); }

}  // namespace engine
