#include "engine/sound/synth/Score.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <sstream>

#include "engine/sound/synth/Samples.h"

namespace engine::synth {
namespace {

// A piece of music is a row of sections, each with its chords. What an instrument plays is written as patterns: words
// with spaces between them, each a step in time. A word names a note ("A4"), a note of the chord that sounds just then
// ("r" is its root), a hit ("x") or a rest ("."), and marks behind it change how it is played. Score.h has the whole
// notation.

constexpr double BeatsInBar = 4;

struct Chord {
    double Start = 0, End = 0;        // beats from the beginning of the piece
    int Root = 0;                     // semitones above C
    std::vector<int> Tones{0, 4, 7};  // semitones above the root
};

// Reads the name of a note, such as "A" or "C#", and moves `text` behind it. Returns how many semitones the note lies
// above C, or -1 when the text doesn't begin with a note's name.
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
    std::string_view Name;  // what stands behind the root, as in "Am7"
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

// Chords are written in bars, divided by "|". Those of one bar share its time equally.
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

double BeatsOf(const Section& section) {
    return BeatsInBar * (1 + static_cast<double>(std::count(section.Chords.begin(), section.Chords.end(), '|')));
}

// Turns a track's patterns into notes.
class PatternReader {
public:
    PatternReader(const Patch& patch, const Track& track, const std::vector<Chord>& chords, std::vector<Note>& notes,
                  Problems* problems)
        : _patch(patch), _track(track), _chords(chords), _notes(notes), _problems(problems) {}

    void ReadOnce(const std::string& pattern) {
        constexpr double Endless = 1e9;  // beats
        _at = 0;
        ReadWords(Words(pattern), 0, Endless);
    }

    // Repeats the pattern from one beat to another.
    void Repeat(const std::string& pattern, double from, double to) {
        const std::vector<std::string> words = Words(pattern);
        _at = from;
        while (IsBefore(to)) {
            const double before = _at;
            ReadWords(words, from, to);
            if (_at <= before) break;  // an empty pattern would be repeated without end
        }
    }

private:
    // Allows for sums of steps like 1/3, which are never exact.
    bool IsBefore(double beat) const { return _at < beat - 1e-6; }

    void ReadWords(const std::vector<std::string>& words, double from, double to) {
        for (const std::string& word : words) {
            if (!IsBefore(to)) break;
            if (word == "|")
                CheckBar(_at - from);
            else
                ReadWord(word);
        }
    }

    // A "|" in a pattern changes no note. When it doesn't stand at the end of a bar, the pattern has a mistake, which
    // is reported.
    void CheckBar(double beats) {
        const double bars = beats / BeatsInBar;
        if (std::abs(bars - std::round(bars)) > 0.01 && _problems)
            _problems->push_back(_track.Instrument + " has a bar of another length near beat " + std::to_string(beats));
    }

    void ReadWord(const std::string& word) {
        // Hits may be written without spaces: "x..x" is four steps.
        const bool isHits = word.size() > 1 && word.find_first_not_of("xXo.-") == std::string::npos;
        if (isHits)
            for (char hit : word) ReadStep(std::string(1, hit));
        else
            ReadStep(word);
    }

    void ReadStep(const std::string& word) {
        _length = _track.Step;
        if (word == "-")
            HoldLastStep();
        else
            ReadNotes(word);
        _at += _length;
    }

    void HoldLastStep() {
        for (std::size_t i = _lastStep; i < _notes.size(); ++i) _notes[i].Hold += Seconds(_length);
    }

    // Notes that sound together are joined by "+".
    void ReadNotes(const std::string& word) {
        ReadTime(word);
        const std::size_t first = _notes.size();
        std::istringstream parts(word);
        for (std::string part; std::getline(parts, part, '+');) ReadNote(part);
        const bool isRest = _notes.size() == first;
        if (isRest) return;
        _lastStep = first;
        _lastPitch = _notes.back().Pitch;
    }

    // Notes that are joined sound together, so a length or a beat behind one of them holds for all.
    void ReadTime(std::string_view word) {
        for (std::size_t mark; (mark = word.find_first_of("@:")) != word.npos;) {
            const bool isBeat = word[mark] == '@';
            word.remove_prefix(mark + 1);
            const double number = ReadNumber(word);
            if (isBeat)
                _at = number;
            else
                _length = _track.Step * number;
        }
    }

    void ReadNote(std::string_view text) {
        const bool slides = text.starts_with('~');  // from the note before
        if (slides) text.remove_prefix(1);
        const std::string_view whole = text;
        std::vector<float> pitches = ReadPitches(text);
        float velocity = 1;
        while (!text.empty()) {
            const char mark = text[0];
            text.remove_prefix(1);
            if (mark == '\'')
                for (float& pitch : pitches) pitch += 12;  // an octave higher
            else if (mark == ',')
                for (float& pitch : pitches) pitch -= 12;  // an octave lower
            else if (mark == '^')
                velocity = 1.3f;  // loud
            else if (mark == '_')
                velocity = 0.55f;  // soft
            else if (mark == ':' || mark == '@')
                text.remove_prefix(
                    std::min(text.find_first_not_of("0123456789."), text.size()));  // ReadTime has read it
            else
                Complain(whole);
        }
        if (whole.starts_with('X')) velocity = 1.3f;  // a loud hit
        if (whole.starts_with('o')) velocity = 0.5f;  // a soft one
        const bool canSlide = slides && _lastPitch > 0;
        for (float pitch : pitches) AddNote(pitch, canSlide ? _lastPitch : pitch, velocity);
    }

    void AddNote(float pitch, float slideFrom, float velocity) {
        Note note;
        note.Seed = static_cast<std::uint32_t>(_notes.size()) + 1;
        // Notes come a little early or late, as when a person plays them. NoiseAt gives each note a random value of its
        // own, from -1 to 1.
        constexpr std::uint32_t AnyNumber = 77;
        const float stray = _track.Loose * NoiseAt(note.Seed, AnyNumber);
        note.Start = std::max(0.0, Seconds(WithSwing(_at)) + stray);
        note.Hold = static_cast<float>(Seconds(_length) * _track.Gate);
        note.Pitch = pitch;
        note.From = slideFrom;
        note.Velocity = velocity;
        _notes.push_back(note);
    }

    // Swing delays every second sixteenth of a bar: at most by a third of its length, which is a twelfth of a beat.
    double WithSwing(double beat) const {
        const double sixteenth = beat * 4;
        const bool isOnSixteenth = std::abs(sixteenth - std::round(sixteenth)) < 0.01;
        const bool isSecond = isOnSixteenth && std::llround(sixteenth) % 2 != 0;
        return isSecond ? beat + _patch.Swing / 12.0 : beat;
    }

    // Reads what stands before the marks, and moves `text` behind it. A rest has no pitches, a chord has several.
    std::vector<float> ReadPitches(std::string_view& text) {
        if (text.empty()) return {};
        const std::string_view whole = text;
        if (const int note = ReadNoteName(text); note >= 0) {
            int octave = _track.Octave;
            if (!text.empty() && std::isdigit(static_cast<unsigned char>(text[0]))) {
                octave = text[0] - '0';
                text.remove_prefix(1);
            }
            return {COf(octave) + static_cast<float>(note)};
        }
        const char letter = text[0];
        text.remove_prefix(1);
        const float base = COf(_track.Octave);
        if (letter == '.') return {};
        if (letter == 'x' || letter == 'X' || letter == 'o') return {base};
        if (letter == '*') return ChordPitches();
        // The root lies between the F below the base and the E above it, where a bass walks without leaps.
        const float root = Near(base, ChordNow().Root, 7);
        if (letter == 'r') return {root};
        if (letter == 'f') return {root + 7};  // its fifth
        if (letter >= '1' && letter <= '9') {
            // A digit picks one of the chord's notes, of which the lowest is 1. After the highest note, the count goes
            // on with the lowest one an octave higher.
            const std::vector<float> pitches = ChordPitches();
            const int index = letter - '1', count = static_cast<int>(pitches.size());
            return {pitches[static_cast<std::size_t>(index % count)] + static_cast<float>(12 * (index / count))};
        }
        Complain(whole);
        text = {};
        return {};
    }

    static float COf(int octave) { return static_cast<float>(12 * (octave + 1)); }

    // The notes of the present chord, the lowest first. Each is taken from the octave around the track's C. So a note
    // that also belongs to the next chord stays at the same pitch.
    std::vector<float> ChordPitches() const {
        const Chord& chord = ChordNow();
        std::vector<float> pitches;
        for (int tone : chord.Tones) pitches.push_back(Near(COf(_track.Octave), chord.Root + tone, 5));
        std::sort(pitches.begin(), pitches.end());
        return pitches;
    }

    // Each note can be played in any octave. Returns its pitch in the octave that begins `below` semitones under
    // `base`. `base` is the pitch of a C, and `note` counts semitones above C.
    static float Near(float base, int note, int below) {
        return base + static_cast<float>((note + below) % 12 - below);
    }

    const Chord& ChordNow() const {
        static const Chord none;  // C major, where no chord is written
        for (const Chord& chord : _chords)
            if (_at >= chord.Start - 1e-6 && IsBefore(chord.End)) return chord;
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
    double _at = 0;             // the beat at which the present step begins
    double _length = 0;         // beats that it lasts
    std::size_t _lastStep = 0;  // index of the first note of the last step that had any
    float _lastPitch = 0;       // 0: no note came yet
};

// Adds many small notes at random moments, as of gravel or debris.
void ScatterNotes(const Track& track, double seconds, std::vector<Note>& notes) {
    const Scatter& scatter = track.Scatter;
    const double end = scatter.To > 0 ? scatter.To : seconds;
    const auto count = static_cast<std::uint32_t>(scatter.PerSecond * std::max(0.0, end - scatter.From));
    for (std::uint32_t i = 0; i < count; ++i) {
        // NoiseAt's random values lie between -1 and 1, these between 0 and 1. Each purpose has a number of its own.
        const auto random = [i](std::uint32_t purpose) { return 0.5f + 0.5f * NoiseAt(purpose, i); };
        const float place = random(11);  // 0: at the beginning, 1: at the end
        const bool isLeftOut = random(12) < place * scatter.Thinning;
        if (isLeftOut) continue;
        Note note;
        note.Start = scatter.From + place * (end - scatter.From);
        note.Hold = 0.01f;
        note.Pitch = note.From = static_cast<float>(12 * (track.Octave + 1)) + scatter.Semitones * NoiseAt(13, i);
        const float loud = random(14);
        note.Velocity = (0.15f + loud * loud * loud) * (1 - scatter.Thinning * place * 0.7f);
        note.Seed = i + 1000;  // not those of the written notes, which count from 1
        notes.push_back(note);
    }
}

}  // namespace

double SectionBeats(const Patch& patch) {
    double beats = 0;
    for (const Section& section : patch.Sections) beats += BeatsOf(section);
    return beats;
}

std::vector<Note> ReadTrack(const Patch& patch, const Track& track, double seconds, Problems* problems) {
    std::vector<Chord> chords;
    double beats = 0;
    for (const Section& section : patch.Sections) {
        ReadChords(section, beats, chords, problems);
        beats += BeatsOf(section);
    }
    std::vector<Note> notes;
    PatternReader reader(patch, track, chords, notes, problems);
    reader.ReadOnce(track.Notes);
    double start = 0;
    for (const Section& section : patch.Sections) {
        const double end = start + BeatsOf(section);
        if (const auto pattern = track.Play.find(section.Name); pattern != track.Play.end())
            reader.Repeat(pattern->second, start, end);
        start = end;
    }
    ScatterNotes(track, seconds, notes);
    return notes;
}

}  // namespace engine::synth
