/*
 * Posts a fixed score and, once that has succeeded, logs the list of the same leaderboard. The
 * second request starts inside the first one's callback, so a failed post ends the chain.
 */
#include "spare/backend/BackendExtensions.h"

namespace vexa {

void BackendExtensions::HighscoreExample() {
    const Ref<Backend> backend(Backend::Instance());
    if (!backend) return LogError("Could not post highscore");
    const HighscorePost score{.Leaderboard = "myLeaderboard", .Filter = "myCar", .Score = 123};
    Log("Posting highscore 123 to " + score.Leaderboard);
    // The callback keeps its own copies of the reference and the board's name, since it may run
    // after this function's locals are gone.
    backend->PostHighscore(score, [backend, board = score.Leaderboard](const Backend::HttpRequest& posted) {
        if (!posted.IsSuccess() || !backend) return LogError("Could not post highscore");
        Log("Highscore post ok!");
        constexpr const char *AnyCountry = "", *NoFilter = "";
        constexpr int First = 0, Count = 100;
        backend->ListHighscores(board, AnyCountry, NoFilter, First, Count, [](const Backend::HttpRequest& list) {
            if (list.IsSuccess())
                Log("RETRIEVED HIGHSCORES JSON: " + list.ResponseString);
            else
                LogError("Could not fetch highscores");
        });
    });
}

}  // namespace vexa
