/*
 * Keeps settings and secrets in two JSON files, each behind a Store that reads its file at the
 * first access and then holds the values in memory. Setters change only the memory and mark the
 * store dirty; Save writes the dirty ones. DeleteAll, Save and Reload act on both stores, while
 * Has, Delete and the plain getters look at the settings alone.
 */
#include "engine/Preferences.h"

#include <filesystem>

#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Log.h"

namespace engine {

namespace {

// One file of keys and values; a damaged one is put aside, so that nothing in it is lost for good.
class Store {
public:
    Store(const char* name, bool secret) : _name(name), _secret(secret) {}

    Json& Values() {
        if (_read) return _values;
        // Set before reading, so a missing or damaged file isn't tried again at each access, only
        // after Reload.
        _read = true;
        _values = Json::Object();
        const std::filesystem::path file = Files::Data() / _name;
        if (!std::filesystem::exists(file)) return _values;
        Json stored = Files::ReadJson(file);
        if (stored.IsObject()) {
            _values = std::move(stored);
        } else {
            const std::filesystem::path aside = file.string() + ".damaged";
            // With an error code, a rename that fails doesn't throw, and the store still starts
            // from the empty object.
            std::error_code ignored;
            std::filesystem::rename(file, aside, ignored);
            LogWarning("The game goes on with fresh settings; the damaged ones are kept in " + aside.string());
        }
        return _values;
    }

    void Change(std::string_view key, Json value) {
        // An equal value leaves the store clean, so setting the same thing again and again causes
        // no write.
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
        // Values() first reads the file and marks it as read; otherwise the next access would
        // bring the old values back.
        Values() = Json::Object();
        _dirty = true;
    }

    void Save() {
        // The mark goes only after a successful write, so a failed one is tried again at the next
        // Save.
        if (_dirty && Files::Write(Files::Data() / _name, _values.Text(true), _secret)) _dirty = false;
    }

    void Reload() {
        // Changes that weren't saved are lost: the next access reads the file again.
        _read = false;
        _dirty = false;
    }

private:
    const char* _name;
    bool _secret;
    bool _read = false;
    bool _dirty = false;
    Json _values;
};

Store settings("preferences.json", false);
Store secrets("secrets.json", true);

}  // namespace

bool Preferences::Has(std::string_view key) { return settings.Values().Has(key); }

std::string Preferences::GetString(std::string_view key, std::string_view otherwise) {
    const Json& value = settings.Values()[key];
    // A stored value of another type counts as missing.
    return value.IsString() ? value.AsString() : std::string(otherwise);
}

int Preferences::GetInt(std::string_view key, int otherwise) {
    return static_cast<int>(settings.Values()[key].AsInt(otherwise));
}

float Preferences::GetFloat(std::string_view key, float otherwise) {
    return static_cast<float>(settings.Values()[key].AsNumber(static_cast<double>(otherwise)));
}

void Preferences::Set(std::string_view key, std::string_view value) { settings.Change(key, Json(value)); }
void Preferences::Set(std::string_view key, int value) { settings.Change(key, Json(value)); }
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
