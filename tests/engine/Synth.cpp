#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/Files.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/synth/Score.h"
#include "engine/sound/synth/Synth.h"

namespace engine::synth {
namespace {

Patch Song(const std::string& chords) {
    Patch patch;
    patch.Tempo = 60;  // a beat lasts a second
    patch.Sections = {{"a", chords}};
    return patch;
}

std::string Pitches(const std::vector<Note>& notes) {
    std::string text;
    for (const Note& note : notes) text += std::to_string(std::lround(note.Pitch)) + " ";
    return text;
}

// The chord is C major. Digits and "*" take its notes from the octave that begins at G3, which is 55.
TEST(Score, ReadsItsNotation) {
    const struct {
        const char* Pattern;
        const char* Wanted;  // semitones; 60 is C4
    } cases[] = {
        {"A4 C#5 Bb3", "69 73 58 "},  // notes by name
        {"A4+C5", "69 72 "},          // two notes at once
        {"1 2 3 4", "55 60 64 67 "},  // the chord's notes from below
        {"r r' f,", "60 72 55 "},     // the chord's root, also an octave higher, and its fifth an octave lower
        {"*", "55 60 64 "},           // the whole chord
        {"x..x", "60 60 "},           // two hits with two rests between them; a hit sounds as C4
        {". A4:2 -", "69 "},          // a rest and one note: ":2" and "-" both make it longer
    };
    for (const auto& test : cases) {
        Track track;
        track.Notes = test.Pattern;
        Problems problems;
        EXPECT_EQ(Pitches(ReadTrack(Song("C"), track, /*seconds=*/4, &problems)), test.Wanted) << test.Pattern;
        EXPECT_TRUE(problems.empty()) << test.Pattern << ": " << problems[0];
    }
}

TEST(Score, RepeatsPatternsAndFollowsChords) {
    Track track;
    track.Step = 2;         // beats; a bar has four
    track.Play["a"] = "r";  // the chord's root, from the octave that begins at F3, which is 53
    const std::vector<Note> notes = ReadTrack(Song("C | F G"), track, 8, nullptr);
    EXPECT_EQ(Pitches(notes), "60 60 53 55 ");
    EXPECT_DOUBLE_EQ(notes[3].Start, 6);
}

TEST(Score, NotesThatAreJoinedSoundTogether) {
    Track track;
    track.Step = 0.5;
    track.Notes = "A4 C4+E4+G4@3:4 B4";  // the three joined notes start at beat 3 and last four steps
    const std::vector<Note> notes = ReadTrack(Song("C"), track, 8, nullptr);
    ASSERT_EQ(notes.size(), 5u);
    for (std::size_t i = 1; i < 4; ++i) {
        EXPECT_DOUBLE_EQ(notes[i].Start, 3);
        EXPECT_FLOAT_EQ(notes[i].Hold, notes[3].Hold);
        EXPECT_GT(notes[i].Hold, 3 * notes[0].Hold);
    }
    EXPECT_DOUBLE_EQ(notes[4].Start, 5);
}

TEST(Score, NamesWhatItCannotRead) {
    Track track;
    track.Notes = "A4 H2";
    Problems problems;
    ReadTrack(Song("C | Hm"), track, 8, &problems);
    ASSERT_EQ(problems.size(), 2u);
    EXPECT_NE(problems[0].find("Hm"), std::string::npos);
    EXPECT_NE(problems[1].find("H2"), std::string::npos);
}

// Every sound of the game: its notation is right, it can be heard, isn't clipped, and a loop goes on where it ended.
TEST(Sounds, CanBeReadAndPlayed) {
    std::vector<std::string> files;
    for (const char* folder : {"cars", "engines", "menu", "music", "race"})
        for (const std::string& file : Files::List(std::string("sounds/") + folder)) files.push_back(file);
    ASSERT_GT(files.size(), 60u);
    for (const std::string& file : files) {
        const std::string name = file.substr(file.rfind('/') + 1);  // enough to find the sound in any folder
        const Patch patch = ReadPatch(ReadText(Files::Content() / "sounds", name), name);
        Problems problems;
        for (const Track& track : patch.Tracks) ReadTrack(patch, track, 1, &problems);
        EXPECT_TRUE(problems.empty()) << name << ": " << problems[0];
        const AudioClip* clip = AudioClip::Find(name);
        ASSERT_TRUE(clip) << name;
        const auto channels = static_cast<std::size_t>(clip->Channels);
        const std::vector<std::int16_t> samples = clip->ReadSamples(0, clip->Frames);
        int peak = 0, steepest = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            peak = std::max(peak, std::abs(samples[i]));
            if (i >= channels) steepest = std::max(steepest, std::abs(samples[i] - samples[i - channels]));
        }
        EXPECT_GT(peak, 1500) << name;
        EXPECT_LT(peak, 30000) << name;
        if (patch.Loop)
            EXPECT_LE(std::abs(samples[0] - samples[samples.size() - channels]), steepest) << name;
        else
            EXPECT_LT(std::abs(samples.back()), 60) << name;
    }
}

}  // namespace
}  // namespace engine::synth
