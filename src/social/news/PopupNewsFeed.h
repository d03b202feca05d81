#pragma once

#include "core/popups/PopUpManager.h"
#include "social/news/NewsFeedContainer.h"

namespace engine {
class ScrollView;
}

namespace vexa {

struct PopupNewsFeedContent : PopupBaseContent {
    std::vector<NewsFeed> News;
};

// The news of the game, which are the same for everybody.
class PopupNewsFeed : public PopupBase {
public:
    Ref<NewsFeedContainer> Container;
    Ref<ScrollView> Page;
    Ref<Object> Empty;

    void Initialize(PopupBaseContent& content) override;

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Container", &PopupNewsFeed::Container);
        type.Field("Page", &PopupNewsFeed::Page);
        type.Field("Empty", &PopupNewsFeed::Empty);
    }
};

// What this player hasn't opened on this device yet.
int CountUnreadNews();
// Asks the server for the news of today, and calls back when PlayerData::NewsFeedDatas holds them.
void LoadNewsFeed(std::function<void()> done);
void ShowNewsFeed(std::vector<NewsFeed> news, PopupPriority priority = PopupPriority::Default,
                  bool maskClosesPopup = true);

}  // namespace vexa
