#pragma once

#include "backend/second/Backend.h"

namespace vexa {

struct BackendExtensions {
    // Wraps a callback that wants the answer as a T; it gets null when the answer holds no T. `initItemBeforeCallback`
    // may complete the T first. At the end the backend's own data is saved, which both may have changed.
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
