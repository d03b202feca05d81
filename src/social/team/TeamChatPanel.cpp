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
#include "social/team/StateTeamView.h"

namespace vexa {

static const RegisterComponent<TeamChatPanel> registered("TeamChatPanel");
static const RegisterCall<&TeamChatPanel::PostMessage> posts("TeamChatPanel.Post");

void TeamChatPanel::OnCreated() {
    Scroller->KindOf = [this](int index) { return LineAt(index).IsEvent ? 1 : 0; };
    Scroller->SizeOf = [this](int index) { return HeightOf(LineAt(index)); };
    Scroller->Bind = [this](Object& row, int index) {
        const ChatMessageData& line = LineAt(index);
        row.Get<UIChatItem>()->OnCreation(line, line.Id == PlayerData::Self->Profile.Id);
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
    ServerAPI::ChatAPI::GetChat(
        [self = Ref<TeamChatPanel>(this), id = _team->Id](const Result<TeamChatDTO>& result) {
            if (!self) return;
            self->_isWaiting = false;
            if (self->_team->Id != id) return;
            const bool isFirst = !std::exchange(self->_hasAnswered, true);
            const bool hasNews = self->_log.Merge(result.Data, *self->_team, PlayerData::Self->Profile.Id);
            if (hasNews || isFirst) self->ShowLines();
            // The first answer also brings old events.
            if (!isFirst && !result.Data.ChatEvents.empty()) self->MembersChanged();
        },
        _team->Id, static_cast<int>(_log.LastTold()));
}

static constexpr float AboveText = 38, BelowText = 14, LowestRow = 84, EventRow = 40;  // canvas units

float TeamChatPanel::HeightOf(ChatMessageData& line) {
    if (line.IsEvent) return EventRow;
    if (line.Height == 0) {
        Measure->Value = Text::EscapeLine(PeoplesWords(line.Message));
        const float text = Measure->PreferredHeight(Measure->Owner().Get<Rect>()->Width());
        line.Height = std::max(LowestRow, AboveText + text + BelowText);
    }
    return line.Height;
}

// A thousand long lines take seconds to measure. Only the newest are measured here, the others in OnFrame.
void TeamChatPanel::ShowLines() {
    constexpr int MeasuredAtOnce = 20;  // more than are in sight
    const std::vector<ChatMessageData>& lines = _log.Lines();
    _older = lines.size();
    for (int unmeasured = 0; _older > 0 && unmeasured < MeasuredAtOnce; --_older)
        if (lines[_older - 1].Height == 0) ++unmeasured;
    const int count = static_cast<int>(lines.size() - _older);
    Notice->Value =
        count > 0 ? "" : Localization::Translate(_hasAnswered ? "Teams/Chat/Empty" : "Teams/Notices/Loading");
    Scroller->Reset(count);
    constexpr float bottom = 1;  // of the view, and of the newest line
    if (count > 0) Scroller->ScrollTo(count - 1, bottom, bottom);
}

void TeamChatPanel::OnFrame() {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(3);  // what a frame can spare
    for (std::size_t i = _older; i > 0; --i) {
        if (Clock::now() > end) return;
        HeightOf(_log.Lines()[i - 1]);  // the line keeps its height
    }
    if (_older == 0) return;
    const int older = static_cast<int>(std::exchange(_older, 0));
    const bool isAtTop = Scroller->RowAt(0);
    Scroller->Insert(0, older);
    if (isAtTop) Scroller->ScrollTo(older);  // farther down, Insert itself keeps the rows in their places
}

// Marks devices on which somebody has written to his team. Nothing asks for it yet.
static constexpr const char* HasChatted = "TeamChatFirstInteractionEventSent";

void TeamChatPanel::PostMessage() {
    const std::string text = OneLine(MessageInput->Value);  // as the server keeps it
    if (!_team || text.empty()) return;
    if (!Preferences::Has(HasChatted)) Preferences::Set(HasChatted, "");
    const PlayerProfile& me = PlayerData::Self->Profile;
    ChatMessageDTO message;
    message.Id = NewGuid();
    message.Message = text;
    message.Sender = {.SenderName = me.Name, .SenderAvatar = me.Avatar, .SenderId = me.Id, .VIP = me.IsVIP};
    message.TimeStamp = TimeUtils::CurrentTime();
    ServerAPI::ChatAPI::SendMessage(
        [self = Ref<TeamChatPanel>(this), text, id = _team->Id](const auto& result) {
            if (result.Data.IsDone()) return;
            TellTeamNews("Teams/Notices/Not Sent");
            if (!self || self->_team->Id != id) return;
            self->_log.RemoveEcho(text);  // the line, which already showed
            self->ShowLines();
            if (self->MessageInput->Value.empty()) self->MessageInput->Set(text);  // for another try
        },
        _team->Id, message);
    _log.AddEcho(message, *_team);
    MessageInput->Set("");
    ShowLines();
}

}  // namespace vexa
