#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <utility>
#include <vector>

namespace vexa {

// A run of the game that has saved the record.
struct SavedRun {
    std::string Writer;  // a name that the run chose
    // The number of its last save. Saves are numbered on from run to run: the first save of a new run has the number
    // after the highest so far.
    int Saves = 0;

    static void Describe(auto& type) {
        type.Field("Writer", "W", &SavedRun::Writer);
        type.Field("Saves", "N", &SavedRun::Saves);
    }
};

// The runs that have saved a record; the one that saved it last stands at the end. When there are two states of the
// record, server and game compare these lists to tell whether one state goes on from the other.
using SavedRuns = std::vector<SavedRun>;

// The most runs that a record lists; older ones are dropped. When a player starts the game on one device more often
// than this in a row, the list no longer has any run of his other device. Then the newer state no longer seems to go on
// from that of the other device. The server refuses much longer lists.
inline constexpr std::ptrdiff_t MostSavedRuns = 150;

// True when `state` goes on from `earlier`: then its runs include the last save of `earlier`.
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

// The runs as they were before the last save. If it was the first save of its run, that run wasn't listed yet.
inline SavedRuns BeforeLastSave(SavedRuns runs) {
    if (runs.empty()) return runs;
    const SavedRun last = runs.back();
    runs.pop_back();
    // The first save of a run has the number after the highest of the runs before it. Its later saves have higher
    // numbers.
    const int numberBefore = last.Saves - 1;
    const bool wasFirstSave = numberBefore <= CountSaves(runs);
    if (!wasFirstSave) runs.push_back({last.Writer, numberBefore});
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
