/*
 * Turns a list of news into rows: RefreshList makes one from ItemTemplate for each item, in the
 * given order, and the row fills itself with the translated header, the date and the message.
 */
#include "social/news/NewsFeedContainer.h"

#include "core/values/FormattingExtensions.h"
#include "engine/ui/text/Text.h"
#include "social/news/LetterText.h"

namespace vexa {

static const RegisterComponent<UINewsFeedContentItem> itemRegistered("UINewsFeedContentItem");
static const RegisterComponent<NewsFeedContainer> registered("NewsFeedContainer");

void UINewsFeedContentItem::OnCreation(const NewsFeed& news) {
    HeaderText->Value = Text::EscapeLine(HeaderOf(news));
    DateText->Value = ToDateFormat(news.TimeStamp);
    MessageText->Value = Text::Escape(MessageOf(news));
}

void NewsFeedContainer::RefreshList(const std::vector<NewsFeed>& news) {
    // Without this, a second call would put the new rows below the old ones.
    Items->ClearAndDestroyCollectionItems();
    for (const NewsFeed& item : news) {
        const Object* object = Instantiate(ItemTemplate, &Items->Owner());
        auto& row = *object->Get<UINewsFeedContentItem>();
        row.OnCreation(item);
        Items->AddItem(row);
    }
}

}  // namespace vexa
