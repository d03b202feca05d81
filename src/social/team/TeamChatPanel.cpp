#include "social/team/TeamChatPanel.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "backend/ServerAPI.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "engine/base/text/OneLine.h"
#include "engine/scene/Call.h"
#include "engine/ui/RecyclingList.h"
#include "player/record/PlayerData.h"
#include "social/chat/UIChatItem.h"
#include "social/list/PeoplesWords.h"
#include "social/list/TeamRules.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

// The log has all lines of the chat, the oldest first. A line that the player writes is an echo at first: it shows at
// once, and the server's own copy takes its place later.
//
// The list needs the height of each line that it shows, and a thousand long lines take seconds to measure. So it begins
// with the newest ones, and the older lines follow when all of them are measured, in the spare time of frames.

static const RegisterComponent<TeamChatPanel> registered("TeamChatPanel");
static const RegisterCall<&TeamChatPanel::PostMessage> posts("TeamChatPanel.Post");

void TeamChatPanel::OnCreated() {
    Scroller->KindOf = [this](int index) { return LineAt(index).IsEvent ? 1 : 0; };
    Scroller->SizeOf = [this](int index) { return HeightOf(LineAt(index)); };
    Scroller->Bind = [this](Object& row, int index) {
        const ChatMessageData& line = LineAt(index);
        const bool isMine = line.Id == PlayerData::Self->Profile.Id;  // the Id of a ChatMessageData is its writer's
        row.Get<UIChatItem>()->OnCreation(line, isMine);
    };
    MessageInput->Submitted.Add([this](const std::string&) {
        PostMessage();
        MessageInput->Focus();
    });
    OrvelHTTPManager::OnCallsLost.Add(this, [this] { _isWaiting = false; });
}

void TeamChatPanel::OnEnabled() {
    ShowLines();
    Start(FetchingChat());
}

void TeamChatPanel::SetTeam(std::shared_ptr<TeamData> team) {
    if (!_team || _team->Id != team->Id) {
        _log = {};
        _hasAnswered = false;
        ShowLines();
    }
    _team = std::move(team);
}

Routine TeamChatPanel::FetchingChat() {
    while (true) {
        // A slow answer delays the next question.
        if (_team && !_isWaiting) Fetch();
        co_await RealSeconds(SecondsBetweenPolls);
    }
}

void TeamChatPanel::Fetch() {
    _isWaiting = true;
    const auto newestLineTime = static_cast<int>(_log.NewestServerTime());
    ServerAPI::ChatAPI::GetChat(
        [self = Ref<TeamChatPanel>(this), id = _team->Id](const Result<TeamChatDTO>& result) {
            if (!self) return;
            self->_isWaiting = false;
            if (self->_team->Id != id) return;
            const bool isFirst = !self->_hasAnswered;
            self->_hasAnswered = true;
            const bool hasNews = self->_log.Merge(result.Data, *self->_team, PlayerData::Self->Profile.Id);
            if (hasNews || isFirst) self->ShowLines(self->ReadsOlderLines());
            if (HaveMembersChanged(*self->_team, result.Data.ChatEvents)) self->MembersChanged();
        },
        _team->Id, newestLineTime);
}

static constexpr float AboveText = 38, BelowText = 14, LowestRow = 84, EventRow = 40;  // canvas units

float TeamChatPanel::HeightOf(ChatMessageData& line) {
    if (line.IsEvent) return EventRow;
    const bool isMeasured = line.Height > 0;
    if (isMeasured) return line.Height;
    Measure->Value = Text::EscapeLine(PeoplesWords(line.Message));
    const float text = Measure->PreferredHeight(Measure->Owner().Get<Rect>()->Width());
    line.Height = std::max(LowestRow, AboveText + text + BelowText);
    return line.Height;
}

bool TeamChatPanel::ReadsOlderLines() const {
    const int count = Scroller->Count();
    if (count == 0) return false;
    const bool isNewestInSight = Scroller->RowAt(count - 1);
    return !isNewestInSight;
}

void TeamChatPanel::ShowLines(bool keepPosition) {
    const std::vector<ChatMessageData>& lines = _log.Lines();
    // The list takes one line after the other, the newest first. Measuring takes time, so the list stops when it has
    // taken this many lines that are still to be measured.
    int unmeasuredLeft = 20;  // more lines than are in sight
    _unlistedCount = lines.size();
    while (_unlistedCount > 0 && unmeasuredLeft > 0) {
        --_unlistedCount;
        const ChatMessageData& taken = lines[_unlistedCount];
        const bool isUnmeasured = !taken.IsEvent && taken.Height == 0;
        if (isUnmeasured) --unmeasuredLeft;
    }
    const int count = static_cast<int>(lines.size() - _unlistedCount);
    Notice->Value =
        count > 0 ? "" : Localization::Translate(_hasAnswered ? "Teams/Chat/Empty" : "Teams/Notices/Loading");
    Scroller->Reset(count, keepPosition);
    constexpr float bottom = 1;  // the newest line's bottom comes to the bottom of the view
    if (count > 0 && !keepPosition) Scroller->ScrollTo(count - 1, bottom, bottom);
}

void TeamChatPanel::OnFrame() {
    if (_unlistedCount > 0 && MeasureOlder()) ShowOlder();
}

bool TeamChatPanel::MeasureOlder() {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(3);  // what a frame can spare
    for (std::size_t i = _unlistedCount; i > 0; --i) {
        if (Clock::now() > end) return false;
        HeightOf(_log.Lines()[i - 1]);  // also stores the height in the line
    }
    return true;
}

void TeamChatPanel::ShowOlder() {
    const int added = static_cast<int>(std::exchange(_unlistedCount, 0));
    // The player shall go on seeing the same lines. Insert sees to that, unless the list stands at its very top. Then
    // the added lines come into sight, and the list has to scroll down to the line that was the first before.
    Scroller->Insert(0, added);
    const bool areAddedInSight = Scroller->RowAt(0);
    if (areAddedInSight) Scroller->ScrollTo(added);
}

// This setting marks a device on which somebody has written to his team. Nothing depends on it yet.
static constexpr const char* HasChatted = "TeamChatFirstInteractionEventSent";

void TeamChatPanel::PostMessage() {
    const std::string text = OneLine(MessageInput->Value);  // the server stores the text in this form, too
    if (!_team || text.empty()) return;
    if (!Preferences::Has(HasChatted)) Preferences::Set(HasChatted, "");
    const PlayerProfile& me = PlayerData::Self->Profile;
    ChatMessageDTO message;
    message.Id = NewGuid();  // the message's own id; the writer's id stands in Sender
    message.Message = text;
    message.Sender = {.SenderName = me.Name, .SenderAvatar = me.Avatar, .SenderId = me.Id, .VIP = me.IsVIP};
    message.TimeStamp = TimeUtils::CurrentTime();
    ServerAPI::ChatAPI::SendMessage(
        [self = Ref<TeamChatPanel>(this), text, id = _team->Id](const auto& result) {
            if (result.Data.IsDone()) return;
            TellTeamNews("Teams/Notices/Not Sent");
            if (!self || self->_team->Id != id) return;
            self->_log.RemoveEcho(text);
            self->ShowLines();
            if (self->MessageInput->Value.empty()) self->MessageInput->Set(text);  // for another try
        },
        _team->Id, message);
    _log.AddEcho(message, *_team);
    MessageInput->Set("");
    ShowLines();
}

}  // namespace vexa
