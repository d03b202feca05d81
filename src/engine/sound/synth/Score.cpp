#include "engine/sound/synth/Score.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <sstream>

#include "engine/sound/synth/Samples.h"

namespace engine::synth {
namespace {

constexpr double BeatsInBar = 4;

struct Chord {
    double Start = 0, End = 0;  // beats
    int Root = 0;               // semitones above C
    std::vector<int> Tones{0, 4, 7};
};

// Semitones above C of a note's name, or -1; moves `text` behind it.
int ReadNoteName(std::string_view& text) {
    static constexpr int naturals[] = {9, 11, 0, 2, 4, 5, 7};
    if (text.empty() || text[0] < 'A' || text[0] > 'G') return -1;
    int note = naturals[text[0] - 'A'];
    text.remove_prefix(1);
    if (text.starts_with('#')) ++note;
    if (text.starts_with('b')) --note;
    if (text.starts_with('#') || text.starts_with('b')) text.remove_prefix(1);
    return (note + 12) % 12;
}

struct ChordKind {
    std::string_view Name;
    std::vector<int> Tones;
};
const std::vector<ChordKind>& ChordKinds() {
    static const std::vector<ChordKind> kinds = {
        {"", {0, 4, 7}},
        {"m", {0, 3, 7}},
        {"7", {0, 4, 7, 10}},
        {"m7", {0, 3, 7, 10}},
        {"maj7", {0, 4, 7, 11}},
        {"sus2", {0, 2, 7}},
        {"sus4", {0, 5, 7}},
        {"add9", {0, 2, 4, 7}},
        {"m9", {0, 2, 3, 7, 10}},
        {"maj9", {0, 2, 4, 7, 11}},
        {"6", {0, 4, 7, 9}},
        {"m6", {0, 3, 7, 9}},
        {"dim", {0, 3, 6}},
        {"aug", {0, 4, 8}},
        {"madd9", {0, 2, 3, 7}},
        {"7sus4", {0, 5, 7, 10}},
        {"5", {0, 7}},
        {"m7b5", {0, 3, 6, 10}},
    };
    return kinds;
}

std::vector<std::string> Words(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    return words;
}

void ReadChords(const Section& section, double start, std::vector<Chord>& chords, Problems* problems) {
    std::istringstream bars(section.Chords);
    for (std::string bar; std::getline(bars, bar, '|'); start += BeatsInBar) {
        const std::vector<std::string> names = Words(bar);
        const double length = BeatsInBar / static_cast<double>(std::max<std::size_t>(1, names.size()));
        for (std::size_t i = 0; i < names.size(); ++i) {
            std::string_view rest = names[i];
            Chord chord{start + length * static_cast<double>(i), start + length * static_cast<double>(i + 1)};
            chord.Root = ReadNoteName(rest);
            const auto& kinds = ChordKinds();
            const auto kind = std::find_if(kinds.begin(), kinds.end(), [&](const auto& k) { return k.Name == rest; });
            if (chord.Root < 0 || kind == kinds.end()) {
                if (problems) problems->push_back("no chord is called \"" + names[i] + "\"");
                continue;
            }
            chord.Tones = kind->Tones;
            chords.push_back(std::move(chord));
        }
    }
}

double BarsOf(const Section& section) {
    return 1 + static_cast<double>(std::count(section.Chords.begin(), section.Chords.end(), '|'));
}

// Reads patterns, whose notation stands in Score.h. Each is played from one beat to another, once or again and again.
class PatternReader {
public:
    PatternReader(const Patch& patch, const Track& track, const std::vector<Chord>& chords, std::vector<Note>& notes,
                  Problems* problems)
        : _patch(patch), _track(track), _chords(chords), _notes(notes), _problems(problems) {}

    void Read(const std::string& pattern, double from, double to, bool repeat) {
        const std::vector<std::string> words = Words(pattern);
        _at = from;
        do {
            const double before = _at;
            for (const std::string& word : words) {
                if (_at >= to - 1e-6) break;
                if (word == "|")
                    CheckBar(_at - from);
                else
                    ReadWord(word);
            }
            if (_at <= before) break;  // an empty pattern would be repeated without end
        } while (repeat && _at < to - 1e-6);
    }

private:
    void CheckBar(double beats) {
        const double bars = beats / BeatsInBar;
        if (std::abs(bars - std::round(bars)) > 0.01 && _problems)
            _problems->push_back(_track.Instrument + " has a bar of another length near beat " + std::to_string(beats));
    }

    void ReadWord(const std::string& word) {
        const bool isHits = word.size() > 1 && word.find_first_not_of("xXo.-") == std::string::npos;
        if (isHits)
            for (char hit : word) ReadStep(std::string(1, hit));
        else
            ReadStep(word);
    }

    void ReadStep(const std::string& word) {
        if (word == "-") {  // holds the last notes for another step
            for (std::size_t i = _lastStep; i < _notes.size(); ++i) _notes[i].Hold += Seconds(_track.Step);
            _at += _track.Step;
            return;
        }
        double length = _track.Step;
        const std::size_t first = _notes.size();
        std::istringstream parts(word);
        for (std::string part; std::getline(parts, part, '+');) ReadNote(part, length);
        if (_notes.size() > first) {
            _lastStep = first;
            _lastPitch = _notes.back().Pitch;
        }
        _at += length;
    }

    void ReadNote(std::string_view text, double& length) {
        const bool slides = text.starts_with('~');
        if (slides) text.remove_prefix(1);
        const std::string_view whole = text;
        std::vector<float> pitches = ReadPitches(text);
        Note note;
        while (!text.empty()) {
            const char mark = text[0];
            text.remove_prefix(1);
            if (mark == '\'')
                for (float& pitch : pitches) pitch += 12;
            else if (mark == ',')
                for (float& pitch : pitches) pitch -= 12;
            else if (mark == '^')
                note.Velocity = 1.3f;
            else if (mark == '_')
                note.Velocity = 0.55f;
            else if (mark == ':')
                length = _track.Step * ReadNumber(text);
            else if (mark == '@')
                _at = ReadNumber(text);
            else
                Complain(whole);
        }
        if (whole.starts_with('X')) note.Velocity = 1.3f;
        if (whole.starts_with('o')) note.Velocity = 0.5f;

        const double sixteenth = _at * 4;
        const bool isSecond = std::abs(sixteenth - std::round(sixteenth)) < 0.01 && std::llround(sixteenth) % 2 != 0;
        // A full swing delays every second sixteenth by a third of its length, a twelfth of a beat.
        const double start = isSecond ? _at + _patch.Swing / 12.0 : _at;
        constexpr std::uint32_t Lateness = 77;  // which of the note's random values
        for (float pitch : pitches) {
            note.Seed = static_cast<std::uint32_t>(_notes.size()) + 1;
            note.Start = std::max(0.0, Seconds(start) + _track.Loose * NoiseAt(note.Seed, Lateness));
            note.Hold = static_cast<float>(Seconds(length) * _track.Gate);
            note.Pitch = pitch;
            note.From = slides && _lastPitch > 0 ? _lastPitch : pitch;
            _notes.push_back(note);
        }
    }

    std::vector<float> ReadPitches(std::string_view& text) {
        const std::string_view whole = text;
        const char first = text.empty() ? '.' : text[0];
        const float base = static_cast<float>(12 * (_track.Octave + 1));  // the C of the track's octave
        if (const int named = ReadNoteName(text); named >= 0) {
            int octave = _track.Octave;
            if (!text.empty() && std::isdigit(static_cast<unsigned char>(text[0]))) {
                octave = text[0] - '0';
                text.remove_prefix(1);
            }
            return {static_cast<float>(12 * (octave + 1) + named)};
        }
        if (!text.empty()) text.remove_prefix(1);
        if (first == '.') return {};
        if (first == 'x' || first == 'X' || first == 'o') return {base};
        const std::vector<float> voicing = Voicing(base);
        if (first == '*') return voicing;
        const Chord& chord = ChordNow();
        // Roots lie from the F below the base to the E above it, where a bass walks without leaps.
        const float root = base + static_cast<float>((chord.Root + 7) % 12 - 7);
        if (first == 'r') return {root};
        if (first == 'f') return {root + 7};
        if (first >= '1' && first <= '9') {
            const int index = first - '1', count = static_cast<int>(voicing.size());
            return {voicing[static_cast<std::size_t>(index % count)] + static_cast<float>(12 * (index / count))};
        }
        Complain(whole);
        text = {};
        return {};
    }

    // The chord's notes within the octave around the track's C, from below. So chords that follow each other keep the
    // notes that they have in common.
    std::vector<float> Voicing(float base) const {
        const Chord& chord = ChordNow();
        std::vector<float> pitches;
        for (int tone : chord.Tones) pitches.push_back(Near(base, chord.Root + tone));
        std::sort(pitches.begin(), pitches.end());
        return pitches;
    }

    // The note's place in the octave around the base: from five semitones below it to six above.
    static float Near(float base, int note) { return base + static_cast<float>((note + 5) % 12 - 5); }

    const Chord& ChordNow() const {
        static const Chord none;  // C major, where no chord is written
        for (const Chord& chord : _chords)
            if (_at >= chord.Start - 1e-6 && _at < chord.End - 1e-6) return chord;
        return none;
    }

    double ReadNumber(std::string_view& text) {
        double value = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        if (error != std::errc()) Complain(text);
        text.remove_prefix(static_cast<std::size_t>(end - text.data()));
        return value;
    }
    void Complain(std::string_view text) {
        if (_problems) _problems->push_back("the notation has no \"" + std::string(text) + "\"");
    }
    double Seconds(double beats) const { return beats * 60 / _patch.Tempo; }

    const Patch& _patch;
    const Track& _track;
    const std::vector<Chord>& _chords;
    std::vector<Note>& _notes;
    Problems* _problems;
    double _at = 0;             // beats
    std::size_t _lastStep = 0;  // the first note of the last step that had any
    float _lastPitch = 0;       // 0: no note came yet
};

void ScatterNotes(const Track& track, double seconds, std::vector<Note>& notes) {
    const Scatter& scatter = track.Scatter;
    const double end = scatter.To > 0 ? scatter.To : seconds;
    const auto count = static_cast<std::uint32_t>(scatter.PerSecond * std::max(0.0, end - scatter.From));
    // NoiseAt gives random values from -1 to 1, by a seed for each purpose and the note's number.
    for (std::uint32_t i = 0; i < count; ++i) {
        const float place = 0.5f + 0.5f * NoiseAt(11, i);  // 0: at the beginning, 1: at the end
        if (0.5f + 0.5f * NoiseAt(12, i) < place * scatter.Thinning) continue;
        Note note;
        note.Start = scatter.From + place * (end - scatter.From);
        note.Hold = 0.01f;
        note.Pitch = note.From = static_cast<float>(12 * (track.Octave + 1)) + scatter.Semitones * NoiseAt(13, i);
        const float loud = 0.5f + 0.5f * NoiseAt(14, i);
        note.Velocity = (0.15f + loud * loud * loud) * (1 - scatter.Thinning * place * 0.7f);
        note.Seed = i + 1000;
        notes.push_back(note);
    }
}

}  // namespace

double SectionBeats(const Patch& patch) {
    double beats = 0;
    for (const Section& section : patch.Sections) beats += BarsOf(section) * BeatsInBar;
    return beats;
}

std::vector<Note> ReadTrack(const Patch& patch, const Track& track, double seconds, Problems* problems) {
    std::vector<Chord> chords;
    double beats = 0;
    for (const Section& section : patch.Sections) {
        ReadChords(section, beats, chords, problems);
        beats += BarsOf(section) * BeatsInBar;
    }
    std::vector<Note> notes;
    PatternReader reader(patch, track, chords, notes, problems);
    constexpr double Endless = 1e9;  // beats
    constexpr bool Repeat = true;
    reader.Read(track.Notes, 0, Endless, !Repeat);
    double start = 0;
    for (const Section& section : patch.Sections) {
        const double end = start + BarsOf(section) * BeatsInBar;
        if (const auto pattern = track.Play.find(section.Name); pattern != track.Play.end())
            reader.Read(pattern->second, start, end, Repeat);
        start = end;
    }
    ScatterNotes(track, seconds, notes);
    return notes;
}

}  // namespace engine::synth
