#pragma once

#include "core/flow/StateWithView.h"
#include "protocol/PlayerRecords.h"

namespace engine {
class Image;
class RecyclingList;
class Text;
}  // namespace engine

namespace vexa {

class NotificationIndicator;

// A row of the mailbox, or the letter in the dialog.
class MailboxMessageItem : public Component {
public:
    Ref<Text> Header, Date, Message;
    Ref<Image> Reward;  // an envelope for a letter without a reward
    Ref<Text> Amount;

    // Shows a message. For a row of the list, `onOpen` is called when the player touches the row, and only the first
    // sentence is shown. For the letter in the dialog, `onOpen` is empty, and the whole text is shown.
    void OnCreation(const PlayerMailboxMessageDTO& message, std::function<void()> onOpen);

    static void Describe(auto& type) {
        type.Field("Header", &MailboxMessageItem::Header);
        type.Field("Date", &MailboxMessageItem::Date);
        type.Field("Message", &MailboxMessageItem::Message);
        type.Field("Reward", &MailboxMessageItem::Reward);
        type.Field("Amount", &MailboxMessageItem::Amount);
    }
};

// The player's letters. Each is read in a dialog, whose button takes what lies in the letter, and throws the letter
// away.
class StateMailbox : public StateFullView {
public:
    Ref<RecyclingList> MailboxScroller;
    Ref<Object> EmptyLabel;
    Ref<Object> Dialog;
    Ref<MailboxMessageItem> Letter;
    Ref<NotificationIndicator> NewsBadge;

    void OnCreated() override;
    void OnStart() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void OnBackPressed() override;
    void OnConfirmButtonClick();
    void ShowNews();  // opens the game's news, which aren't letters

    static void Describe(auto& type) {
        StateFullView::Describe(type);
        type.Field("MailboxScroller", &StateMailbox::MailboxScroller);
        type.Field("EmptyLabel", &StateMailbox::EmptyLabel);
        type.Field("Dialog", &StateMailbox::Dialog);
        type.Field("Letter", &StateMailbox::Letter);
        type.Field("NewsBadge", &StateMailbox::NewsBadge);
    }

private:
    void RefreshNews();  // loads the news, for the badge that counts the unread ones
    void ListLetters();
    void OpenLetter(const PlayerMailboxMessageDTO& message);

    std::vector<PlayerMailboxMessageDTO> _messages;
    PlayerMailboxMessageDTO _messageInDialog;
};

}  // namespace vexa
