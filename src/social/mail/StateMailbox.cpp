#include "social/mail/StateMailbox.h"

#include <regex>

#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "progression/rewards/UIRewardItem.h"
#include "social/events/ClaimEventPlace.h"
#include "social/events/EventCalendar.h"
#include "social/events/UIEventSelectItem.h"
#include "social/news/LetterText.h"
#include "social/news/PopupNewsFeed.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterComponent<MailboxMessageItem> rowRegistered("MailboxMessageItem");
static const RegisterComponent<StateMailbox> registered("StateMailbox");
static const RegisterCall<&StateMailbox::OnBackPressed> closes("StateMailbox.Close");
static const RegisterCall<&StateMailbox::OnConfirmButtonClick> confirms("StateMailbox.Confirm");
static const RegisterCall<&StateMailbox::ShowNews> tells("StateMailbox.News");

// What a message says: its text, or the player's place in an event.
static std::string TextOf(const PlayerMailboxMessageDTO& message) {
    if (!message.Message.empty() || !message.EventPlacement) return Text::Escape(MessageOf(message));
    return Localization::Translate("Mail/Place") + ToPositionFormat(message.EventPlacement->Placement) +
           Localization::Translate("Mail/Of") + std::to_string(message.EventPlacement->PoolSize) + ".";
}

// A row of the list has room for one sentence only. A dot behind a digit doesn't end a sentence: "You came 3. of 20."
// is shown as a whole.
static std::string FirstSentence(const std::string& text) {
    static const std::regex end("([^0-9][.!?]) ");
    std::smatch found;
    return std::regex_search(text, found, end) ? found.prefix().str() + found.str(1) : text;
}

void MailboxMessageItem::OnCreation(const PlayerMailboxMessageDTO& message, std::function<void()> onOpen) {
    // A message about a place in an event has the event's name as its header.
    Header->Value = Text::EscapeLine(message.EventPlacement ? EventNameOf(message.Header) : HeaderOf(message));
    Date->Value = ToDateFormat(message.TimeStamp);
    const bool isRow = onOpen != nullptr;  // else this is the letter in the dialog
    Message->Value = isRow ? FirstSentence(TextOf(message)) : TextOf(message);
    const std::vector<RewardDataDTO> rewards = Summed(MailRewards::RewardsOf(message));
    // Of several rewards, only the first is shown.
    Reward->Sprite = rewards.empty() ? "icon:email-outline" : UIRewardItem::PictureOf(rewards.front());
    Amount->Value = rewards.empty() || rewards.front().Amount == 1 ? "" : UIRewardItem::AmountOf(rewards.front());
    if (isRow) Owner().Get<Button>()->Clicked.Replace(std::move(onOpen));
}

void StateMailbox::OnCreated() {
    StateFullView::OnCreated();
    MailboxScroller->Bind = [this](Object& row, int index) {
        const PlayerMailboxMessageDTO& message = _messages[static_cast<std::size_t>(index)];
        row.Get<MailboxMessageItem>()->OnCreation(message, [this, message] { OpenLetter(message); });
    };
    EventCalendar::OnChanged.Add(this, [this] {  // the calendar loads the mail, too
        if (State == StateActive) ListLetters();
    });
}

// Loads the news before the page opens for the first time, so that their badge is there at once.
void StateMailbox::OnStart() { RefreshNews(); }

void StateMailbox::RefreshNews() {
    LoadNewsFeed([self = Ref<StateMailbox>(this)] {
        if (self) self->NewsBadge->Initialize(CountUnreadNews());
    });
}

void StateMailbox::ShowNews() {
    ShowNewsFeed(PlayerData::NewsFeedDatas);
    NewsBadge->Initialize(CountUnreadNews());
}

void StateMailbox::OnStateActivated() {
    StateFullView::OnStateActivated();
    RefreshNews();
    Dialog->SetActive(false);
    ListLetters();
    if (EventCalendar* calendar = EventCalendar::Instance()) calendar->Load();  // and the mail with it
}

void StateMailbox::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    ListLetters();
}

void StateMailbox::ListLetters() {
    _messages = MailRewards::Waiting();
    EmptyLabel->SetActive(_messages.empty());
    constexpr bool keepPosition = true;
    MailboxScroller->Reset(static_cast<int>(_messages.size()), keepPosition);
}

void StateMailbox::OpenLetter(const PlayerMailboxMessageDTO& message) {
    if (State != StateActive) return;
    _messageInDialog = message;
    Letter->OnCreation(message, {});
    const bool hasReward = !MailRewards::RewardsOf(message).empty();
    Letter->Reward->Owner().SetActive(hasReward);
    Letter->Message->Owner().Get<Rect>()->Size.Y = hasReward ? 116 : 240;  // 240: the text takes the reward's room, too
    Dialog->SetActive(true);
    Scale(Letter->Owner(), 1, 0.25f).From(Vector3::One * 0.8f).SetEase(Ease::OutBack);
}

void StateMailbox::OnBackPressed() {
    if (!Dialog->ActiveSelf()) return StateFullView::OnBackPressed();
    SoundManager::PlayUISound("UI_main_btn_back");
    Dialog->SetActive(false);
}

void StateMailbox::OnConfirmButtonClick() {
    if (State != StateActive || !Dialog->ActiveSelf()) return;
    Dialog->SetActive(false);
    if (_messageInDialog.EventPlacement) {
        ClaimEventPlace(_messageInDialog.MessageId);
    } else if (const auto rewards = MailRewards::Take(_messageInDialog.MessageId); !rewards.empty()) {
        ShowRewards(rewards, /*source=*/Constants::RESOURCE_ITEM_TYPE_PENDING_REWARD);
    } else {
        SoundManager::PlayUISound("UI_main_btn_back");
    }
    ListLetters();
}

}  // namespace vexa
