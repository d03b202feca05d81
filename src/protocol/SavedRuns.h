#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <utility>
#include <vector>

namespace vexa {

// A run of the game that has saved the record. Saves are numbered through all runs: a new run goes on with the next
// number.
struct SavedRun {
    std::string Writer;  // a name that the run chose
    int Saves = 0;       // the number of its last save

    static void Describe(auto& type) {
        type.Field("Writer", "W", &SavedRun::Writer);
        type.Field("Saves", "N", &SavedRun::Saves);
    }
};

// The runs that have saved a record, in the order of their last saves. Two states of a record are compared by these
// lists: see FollowsFrom.
using SavedRuns = std::vector<SavedRun>;

// The most runs that a record lists; older ones are dropped. FollowsFrom recognises an earlier state only when at
// most this many runs have saved since. The server refuses much longer lists.
inline constexpr std::ptrdiff_t MostSavedRuns = 150;

// True when `state` goes on from `earlier`: its runs include the last save of `earlier`.
inline bool FollowsFrom(const SavedRuns& state, const SavedRuns& earlier) {
    return earlier.empty() || std::ranges::any_of(state, [&](const SavedRun& run) {
               return run.Writer == earlier.back().Writer && run.Saves >= earlier.back().Saves;
           });
}

// How often the record was saved, by all runs together: the highest number.
inline int CountSaves(const SavedRuns& runs) {
    int most = 0;
    for (const SavedRun& run : runs) most = std::max(most, run.Saves);
    return most;
}

// The runs before the last save, for FollowsFrom to take as `earlier`. Only the last of them counts there; an older one
// may be missing.
inline SavedRuns BeforeLastSave(SavedRuns runs) {
    if (runs.empty()) return runs;
    const SavedRun last = runs.back();
    runs.pop_back();
    const int saveBefore = last.Saves - 1;
    const bool wasByOtherRun = saveBefore <= CountSaves(runs);  // saves are numbered through all runs
    if (!wasByOtherRun) runs.push_back({last.Writer, saveBefore});
    return runs;
}

// The runs after `writer` has made the save with this number.
inline SavedRuns WithSave(SavedRuns runs, const std::string& writer, int number) {
    std::erase_if(runs, [&](const SavedRun& run) { return run.Writer == writer; });
    runs.push_back({writer, number});
    if (std::ssize(runs) > MostSavedRuns) runs.erase(runs.begin(), runs.end() - MostSavedRuns);
    return runs;
}

}  // namespace vexa
