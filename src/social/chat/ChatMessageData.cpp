#include "social/chat/ChatMessageData.h"

#include <algorithm>

#include "engine/base/Localization.h"
#include "social/list/TeamRules.h"

namespace vexa {

// In the order of ChatEventType.
static constexpr const char* EventTerms[] = {
    "Teams/Team View/Someone has left team", "Teams/Team View/Someone has been removed",
    "Teams/Team View/Someone has been banned", "Teams/Team View/Someone has joined team"};

// The end of the term by which the role is translated.
static std::string RoleName(TeamRoles role) {
    return role == TeamRoles::Leader ? "Leader" : role == TeamRoles::Admin ? "Admin" : "Member";
}

static ChatMessageData LineOf(const ChatMessageDTO& message, const TeamData& team) {
    ChatMessageData line;
    line.TimeStamp = message.TimeStamp;
    line.Id = message.Sender.SenderId;
    line.Name = message.Sender.SenderName;
    line.Avatar = message.Sender.SenderAvatar;
    line.Message = message.Message;
    line.VIP = message.Sender.VIP;
    // A sender who has left the team is still called a member.
    line.Title = RoleName(RoleIn(team, line.Id).value_or(TeamRoles::Member));
    const auto known = std::ranges::find(team.TeamMembersExpanded, line.Id, &PlayerDTO::Id);
    if (known != team.TeamMembersExpanded.end() && known->Profile) {
        line.CountryCode = known->Profile->CountryCode;
        line.Avatar = known->Profile->Avatar;
    }
    return line;
}

// Empty for a kind of event that only a newer server knows.
static std::optional<ChatMessageData> LineOf(const ChatEventDTO& event) {
    const auto type = static_cast<std::size_t>(event.Type);
    if (type >= std::size(EventTerms)) return {};
    ChatMessageData line;
    line.IsEvent = true;
    line.TimeStamp = event.TimeStamp;
    line.Message = event.Sender.SenderName + " " + Localization::Translate(EventTerms[type]);
    return line;
}

void ChatLog::Sort() { std::ranges::stable_sort(_lines, {}, &ChatMessageData::TimeStamp); }

bool ChatLog::Merge(const TeamChatDTO& news, const TeamData& team, const std::string& me) {
    for (const ChatMessageDTO& message : news.ChatMessages) {
        _lastTold = std::max(_lastTold, message.TimeStamp);
        ChatMessageData line = LineOf(message, team);
        // An echo is the player's own line, shown before the server has it. The server's line takes its place.
        const auto echo = std::ranges::find_if(_lines, [&](const ChatMessageData& known) {
            return known.IsEcho && line.Id == me && known.Message == line.Message;
        });
        if (echo != _lines.end())
            *echo = std::move(line);
        else
            _lines.push_back(std::move(line));
    }
    bool hasNews = !news.ChatMessages.empty();
    for (const ChatEventDTO& event : news.ChatEvents) {
        _lastTold = std::max(_lastTold, event.TimeStamp);
        auto line = LineOf(event);
        if (!line) continue;
        _lines.push_back(std::move(*line));
        hasNews = true;
    }
    Sort();
    return hasNews;
}

void ChatLog::AddEcho(const ChatMessageDTO& message, const TeamData& team) {
    ChatMessageData line = LineOf(message, team);
    line.IsEcho = true;
    // The new line stands below all others, whatever this device's clock says.
    if (!_lines.empty()) line.TimeStamp = std::max(line.TimeStamp, _lines.back().TimeStamp);
    _lines.push_back(std::move(line));
}

void ChatLog::RemoveEcho(const std::string& text) {
    const auto echo =
        std::ranges::find_if(_lines, [&](const ChatMessageData& line) { return line.IsEcho && line.Message == text; });
    if (echo != _lines.end()) _lines.erase(echo);
}

}  // namespace vexa
