#include "multiplayer/ChatController.h"

#include "core/values/TheOne.h"
#include "engine/base/Localization.h"
#include "engine/base/LogForeign.h"
#include "engine/base/text/Utf8.h"
#include "engine/scene/Call.h"

namespace vexa {

static const RegisterComponent<ChatController> registered("ChatController");
static const RegisterCall<&ChatController::Send> sends("ChatController.Send");

std::span<const std::string_view> NamesOf(ChatType) {
    static constexpr std::string_view names[] = {"MENU", "FRIENDS"};
    return names;
}

void ChatController::OnCreated() {
    InputField->Submitted.Add(this, [this](const std::string&) { Send(); });
}

void ChatController::OnEnabled() {
    if (ChatType == ChatType::MENU) {
        auto& chatOfAll = TheOne<relay::MenuChatHelper>("Menu Chat");
        chatOfAll.Join(GlobalChatRoomName, KeepOfflineLog);
        _source = &chatOfAll;
        _sourceComponent = &chatOfAll;
    } else {
        auto& chatOfFriends = TheOne<relay::CustomRaceChatHelper>("Custom Race Chat");
        _source = &chatOfFriends;
        _sourceComponent = &chatOfFriends;
    }
    _source->OnNewMessage.Add(this, [this](const Message&) { InitLog(); });
    _source->OnShouldClearMessages.Add(this, [this] { InitLog(); });
    InitLog();
}

// The player leaves the chat of all when he no longer sees it. The chat of friends lasts as long as their room.
void ChatController::OnDisabled() {
    // When the game closes, the chat may be destroyed before this component. Then `_sourceComponent` is empty, but
    // `_source` still points to where the chat was.
    if (!_sourceComponent) return;
    _source->OnNewMessage.RemoveOwner(this);
    _source->OnShouldClearMessages.RemoveOwner(this);
    if (auto* chatOfAll = dynamic_cast<relay::MenuChatHelper*>(_source)) chatOfAll->Leave();
}

// Cut and escaped: other players chose the text.
static std::string Shown(const std::string& text) {
    return Text::EscapeLine(FirstCharacters(text, relay::Chat::LongestLine));
}

// Notices come in English, some of them behind a player's name.
static std::string InThisLanguage(const std::string& notice) {
    static constexpr std::pair<std::string_view, const char*> notices[] = {{"Connected.", "Menu/Chat/Connected"},
                                                                           {"Disconnected.", "Menu/Chat/Disconnected"},
                                                                           {" is online", "Menu/Chat/Online"},
                                                                           {" is offline", "Menu/Chat/Offline"}};
    for (const auto& [ending, term] : notices)
        if (notice.ends_with(ending))
            return Localization::Translate(term, notice.substr(0, notice.size() - ending.size()));
    return notice;
}

static std::string StyledLine(const Message& message) {
    const auto line = relay::ChatMessage::Read(message);
    if (!line) {
        LogForeignError("Could not parse chat message: " + message.Data.substr(0, relay::Chat::LongestLine));
        return "";
    }
    if (line->MessageType != static_cast<int>(relay::ChatMessageType::MESSAGE))
        return "<color=#A9B4C6>" + Shown(InThisLanguage(line->Content)) + "</color>";
    return "<color=#3ddc84>" + Shown(line->Username) + "</color> " + Shown(line->Content);
}

// True for the notice that the chat is connected. As long as it is the only message, nobody has said anything since the
// player came.
static bool IsGreeting(const Message& message) {
    const auto line = relay::ChatMessage::Read(message);
    return line && line->MessageType != static_cast<int>(relay::ChatMessageType::MESSAGE) &&
           line->Content == "Connected.";
}

void ChatController::InitLog() {
    Chat->Value.clear();
    const auto lines = _source->messages.Items();
    if (lines.empty()) AddRow(Localization::Translate("Menu/Chat/Connecting"));
    const bool isSilent = lines.size() == 1 && IsGreeting(lines.front());
    Silence->SetActive(isSilent);
    if (!isSilent)
        for (const Message& message : lines) AddRow(StyledLine(message));
    After(0, [this] { chatScroll->ScrollToBottom(); });  // when the new text has been laid out
}

void ChatController::AddRow(const std::string& text) {
    if (!text.empty()) Chat->Value += text + "\n";
}

void ChatController::Send() {
    if (InputField->Value.empty()) return;
    _source->SendMessage(InputField->Value, relay::ChatMessageType::MESSAGE);
    InputField->Set("");
}

}  // namespace vexa
