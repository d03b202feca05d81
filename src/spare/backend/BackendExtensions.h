#pragma once

#include "backend/second/Backend.h"

namespace vexa {

struct BackendExtensions {
    // Returns a function that the backend can call with its answer. This function reads the answer as a T and hands the
    // T to `callback`, or null when the answer holds no T. `initItemBeforeCallback` may complete the T before that. At
    // the end the backend saves its own data, because `callback` and `initItemBeforeCallback` may have changed it.
    template <class T>
    static Backend::Callback CreateCallback(std::function<void(const Backend::HttpRequest&, const T*)> callback,
                                            std::function<void(T&)> initItemBeforeCallback = {}) {
        return [=](Backend::HttpRequest& request) {
            const auto item = Backend::Read<T>(request);
            if (item && initItemBeforeCallback) initItemBeforeCallback(*item);
            if (callback) callback(request, item.get());
            if (Backend* backend = Backend::Instance()) backend->Save();
        };
    }

    // Posts a score and reads its leaderboard; the log tells what came back.
    static void HighscoreExample();
};

}  // namespace vexa
