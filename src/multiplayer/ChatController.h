#pragma once

#include "engine/ui/ScrollView.h"
#include "engine/ui/text/InputField.h"
#include "relay/session/Chat.h"

namespace vexa {

// The chat of all players, or that of a room of friends.
enum class ChatType : std::uint8_t { MENU, FRIENDS };
std::span<const std::string_view> NamesOf(ChatType);

// Shows a chat, with a line to write in.
class ChatController : public Component {
public:
    static constexpr const char* GlobalChatRoomName = "global_chat";
    static constexpr bool KeepOfflineLog = true;  // a newcomer also reads what was written before he joined

    vexa::ChatType ChatType = ChatType::MENU;
    Ref<Text> Chat;
    Ref<engine::InputField> InputField;
    Ref<ScrollView> chatScroll;
    Ref<Object> Silence;  // is seen until somebody says something

    void Send();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    static void Describe(auto& type) {
        type.Field("ChatType", &ChatController::ChatType);
        type.Field("Chat", &ChatController::Chat);
        type.Field("InputField", &ChatController::InputField);
        type.Field("chatScroll", &ChatController::chatScroll);
        type.Field("Silence", &ChatController::Silence);
    }

private:
    void InitLog();  // shows all messages anew
    void AddRow(const std::string& text);

    relay::Chat* _source = nullptr;
    Ref<Component> _sourceComponent;  // `_source` as a component; empty once the chat is destroyed
};

}  // namespace vexa
