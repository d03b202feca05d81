/*
 * Loads the news, counts the unread and shows them in a popup. The stored timestamp of the newest
 * item seen ties these together: opening the popup moves it forward, and CountUnreadNews counts
 * the items in PlayerData::NewsFeedDatas that are later.
 */
#include "social/news/PopupNewsFeed.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "engine/ui/ScrollView.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterPopup<PopupNewsFeed> registered("PopupNewsFeed", "popups/news-feed");

static void MarkAsRead(const std::vector<NewsFeed>& news) {
    // Starting from the stored value keeps it from moving back. With 500 stored, items of 300 and
    // 400 change nothing, while one of 600 makes it 600.
    int last = PlayerData::LastReceivedNewsFeedItemTimeStamp();
    for (const NewsFeed& item : news) last = std::max(last, static_cast<int>(item.TimeStamp));
    if (last > PlayerData::LastReceivedNewsFeedItemTimeStamp()) PlayerData::SetLastReceivedNewsFeedItemTimeStamp(last);
}

void PopupNewsFeed::Initialize(PopupBaseContent& content) {
    const auto& feed = ContentAs<PopupNewsFeedContent>(content);
    PopupBase::Initialize(content);
    MarkAsRead(feed.News);
    Container->RefreshList(feed.News);
    Empty->SetActive(feed.News.empty());
    Page->ScrollToTop();
}

int CountUnreadNews() {
    const int last = PlayerData::LastReceivedNewsFeedItemTimeStamp();
    // An item with exactly the stored timestamp counts as read, as it is the one that set it.
    return static_cast<int>(
        std::ranges::count_if(PlayerData::NewsFeedDatas, [&](const NewsFeed& item) { return item.TimeStamp > last; }));
}

void LoadNewsFeed(std::function<void()> done) {
    ServerAPI::MailboxAPI::GetNewsFeed([done = std::move(done)](const Result<std::vector<NewsFeed>>& result) {
        PlayerData::NewsFeedDatas = result.Data;
        done();
    });
}

void ShowNewsFeed(std::vector<NewsFeed> news, PopupPriority priority, bool maskClosesPopup) {
    auto content = std::make_shared<PopupNewsFeedContent>();
    content->News = std::move(news);
    content->MaskClosesPopup = maskClosesPopup;
    if (PopUpManager* manager = PopUpManager::Instance()) manager->Show<PopupNewsFeed>(content, priority);
}

}  // namespace vexa
