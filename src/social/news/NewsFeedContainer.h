#pragma once

#include <vector>

#include "core/widgets/UICollection.h"
#include "protocol/PlayerRecords.h"

namespace engine {
class Text;
}

namespace vexa {

using NewsFeed = MailboxMessageDTO;  // one item of the news

// Shows one item of the news.
class UINewsFeedContentItem : public UICollectionItem {
public:
    Ref<Text> HeaderText, DateText, MessageText;

    using UICollectionItem::OnCreation;
    void OnCreation(const NewsFeed& news);

    static void Describe(auto& type) {
        type.Field("HeaderText", &UINewsFeedContentItem::HeaderText);
        type.Field("DateText", &UINewsFeedContentItem::DateText);
        type.Field("MessageText", &UINewsFeedContentItem::MessageText);
    }
};

// Lists news, one below the other, on any screen.
class NewsFeedContainer : public Component {
public:
    Ref<UICollection> Items;
    std::string ItemTemplate = "widgets/news/item";

    void RefreshList(const std::vector<NewsFeed>& news);

    static void Describe(auto& type) {
        type.Field("Items", &NewsFeedContainer::Items);
        type.Field("ItemTemplate", &NewsFeedContainer::ItemTemplate);
    }
};

}  // namespace vexa
