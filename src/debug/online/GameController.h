#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/InputField.h"

namespace vexa {

class Message;

// The scene "RelayLobby": developers meet on a relay, and see its rooms and the members of their own room.
class GameController : public Component {
public:
    Ref<Text> RoomList, PlayerList;
    Ref<InputField> NameInput, RoomNameInput;

    void JoinOrCreateRoom();
    void ChangeName();
    void MatchmakingButton();
    void Leave();

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("RoomList", &GameController::RoomList);
        type.Field("PlayerList", &GameController::PlayerList);
        type.Field("NameInput", &GameController::NameInput);
        type.Field("RoomNameInput", &GameController::RoomNameInput);
    }

private:
    void Connect(const std::string& room);
    void ShowRooms(const Json& list);
    void OnJoinedRoom();
    void OnDataReceived(Message& message);

    std::string _host;
    int _port = 0;
    float _untilRoomList = 0;  // seconds until the relay is asked for its rooms again
};

}  // namespace vexa
