#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <utility>
#include <vector>

namespace vexa {

// One run of the game, and its last save of the record. Each run counts on from the saves before it.
struct SavedRun {
    std::string Writer;  // a name that the run chose
    int Saves = 0;

    static void Describe(auto& type) {
        type.Field("Writer", "W", &SavedRun::Writer);
        type.Field("Saves", "N", &SavedRun::Saves);
    }
};

// The runs that made a record what it is, the last one at the end. A state of the record follows from another one when
// it knows that one's last save.
using SavedRuns = std::vector<SavedRun>;

inline bool FollowsFrom(const SavedRuns& state, const SavedRuns& earlier) {
    return earlier.empty() || std::ranges::any_of(state, [&](const SavedRun& run) {
               return run.Writer == earlier.back().Writer && run.Saves >= earlier.back().Saves;
           });
}

inline int CountSaves(const SavedRuns& runs) {
    int most = 0;
    for (const SavedRun& run : runs) most = std::max(most, run.Saves);
    return most;
}

// What the state was that such a save went on from.
inline SavedRuns BeforeLastSave(SavedRuns runs) {
    if (runs.empty()) return runs;
    SavedRun last = runs.back();
    runs.pop_back();
    if (--last.Saves > CountSaves(runs)) runs.push_back(last);
    return runs;
}

inline constexpr std::ptrdiff_t MostSavedRuns = 100;  // the server refuses too long histories

// A state that went on for so long that it knows no run from back then. One of before then, as a server has that was
// restored from an older copy, knows older runs.
inline bool HasForgotten(const SavedRuns& state, const SavedRuns& earlier) {
    return std::ssize(state) >= MostSavedRuns && state.front().Saves > CountSaves(earlier);
}

inline SavedRuns Newest(SavedRuns runs) {
    if (std::ssize(runs) > MostSavedRuns) runs.erase(runs.begin(), runs.end() - MostSavedRuns);
    return runs;
}

inline SavedRuns WithSave(SavedRuns runs, const std::string& writer, int number) {
    std::erase_if(runs, [&](const SavedRun& run) { return run.Writer == writer; });
    runs.push_back({writer, number});
    return Newest(std::move(runs));
}

// Of a state that follows from both.
inline SavedRuns Joined(SavedRuns runs, const SavedRuns& others) {
    for (const SavedRun& other : others) {
        const auto known = std::ranges::find(runs, other.Writer, &SavedRun::Writer);
        if (known == runs.end())
            runs.push_back(other);
        else
            known->Saves = std::max(known->Saves, other.Saves);
    }
    std::ranges::stable_sort(runs, {}, &SavedRun::Saves);
    return Newest(std::move(runs));
}

}  // namespace vexa
