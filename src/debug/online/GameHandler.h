#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/text/Text.h"
#include "relay/room/Room.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// The scene "Game": the members of a relay room drive on a bare field, without track, laps or rules. It shows whether
// cars, clock and results reach the others.
class GameHandler : public Component {
public:
    enum class GameState { WAITING, COUNTDOWN, RACE, WAITING_FOR_OTHERS, FINISHED };

    GameState State = GameState::WAITING;
    bool CanStartRace = false;     // the cars may drive: the countdown is over
    double FirstFinishedTime = 0;  // on the relay's clock; 0 before the first car has finished
    std::vector<Ref<CarBaseData>> Cars;
    Ref<Text> PingText, InfoText, CountdownText;
    Ref<Object> FakeFinishButton;
    std::string NameTemplate;  // of the text above a car that tells whose it is
    Ref<Object> Names;         // where these texts are

    void SetReady();
    void FakeFinishTime();
    void Leave();

    void OnStart() override;
    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("PingText", &GameHandler::PingText);
        type.Field("InfoText", &GameHandler::InfoText);
        type.Field("CountdownText", &GameHandler::CountdownText);
        type.Field("FakeFinishButton", &GameHandler::FakeFinishButton);
        type.Field("NameTemplate", &GameHandler::NameTemplate);
        type.Field("Names", &GameHandler::Names);
    }

private:
    double StartTime() const;  // on the relay's clock; 0 until it is set
    double TimeLeft() const;   // until the start, in seconds
    // Makes the cars of members that have come since the last time.
    void SpawnCars(relay::Room& room);
    CarBaseData& MakeCar(const std::shared_ptr<relay::Player>& member);
    void SetPosition(int spawnPos, Object& car);
    void StartCars();
    void TellEarliestStart();  // once this player is ready, tells the others when he can start
    void SetFinishTime(relay::Player& player, double totalTime);
    void OnCarFinishedRace(const relay::Player& player);
    void Proceed();  // to the next State, when its time has come
    void ShowPing();
    void ShowRoom(const relay::Room& room);
    void ShowResults();
    void PlaceNames();

    std::vector<Ref<Text>> _names;  // in the order of Cars
};

}  // namespace vexa
