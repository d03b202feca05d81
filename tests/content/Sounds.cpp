/*
 * Walks through the JSON files of the content folder and fails for each sound name that has no
 * text under content/sounds, giving the file and the line.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "engine/base/Files.h"
#include "engine/sound/synth/Synth.h"

namespace engine {
namespace {

// Fields that hold the name of a sound, or a list of such names.
const std::set<std::string_view> SoundFields = {"ButtonSoundKey", "Clip",     "TireSound",    "TireSkidSound",
                                                "crashClips",     "PopClips", "LandingClips", "Audio",
                                                "MenuMusic",      "RaceMusic"};

// List items inherit isSound, while a field's value gets it anew from the field's name. So both
// names in {"PopClips": ["a", "b"]} are checked, but an object inside that list is judged by its
// own fields. An empty name passes.
void CheckSounds(const Json& json, bool isSound, const std::string& file) {
    for (const Json& item : json.Items()) CheckSounds(item, isSound, file);
    for (const auto& [name, value] : json.Fields()) CheckSounds(value, SoundFields.contains(name), file);
    if (isSound && json.IsString() && !json.AsString().empty())
        EXPECT_FALSE(synth::FindText(Files::Content() / "sounds", json.AsString()).empty())
            << file << ":" << json.Line << ": there is no sound \"" << json.AsString() << "\"";
}

TEST(Sounds, FilesNameOnlySoundsThatExist) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content())) {
        const std::filesystem::path& file = entry.path();
        if (file.extension() == ".json")
            CheckSounds(Files::ReadJson(file), /*isSound=*/false, file.lexically_relative(Files::Content()));
    }
}

}  // namespace
}  // namespace engine
