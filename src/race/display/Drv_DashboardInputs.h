#pragma once

#include "core/values/StaticString.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "race/display/UIBoosterChunk.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/input/Drv_UIController.h"

namespace vexa {

// Shows the speed and the boost of the player's car. The boost comes in equal portions, the "chunks". The screen shows
// the same chunks twice: round the left button that uses the boost, and round the right one.
class Drv_DashboardInputs : public Component {
public:
    static constexpr float ShownSpeedFactor = 1.6f;  // the display shows the real km/h times this factor

    Ref<Drv_UIController> NOSButtonLeft, NOSButtonRight;  // use the boost
    Ref<Object> SteerContainer;                           // the driving buttons; hidden while the game drives the car

    std::string inspBoosterChunkPrefab;  // the template of a chunk
    Ref<Object> inspBoosterChunkContainerLeft, inspBoosterChunkContainerRight;
    std::vector<Ref<UIBoosterChunk>> BoosterChunksImagesLeft, BoosterChunksImagesRight;
    float ChunkBoosterRotationChange = 0;  // degrees from each chunk to the next: they form an arc
    float BoostFill = 0;                   // the boost that is shown: 2.5 fills two chunks and half of the third

    Ref<Text> SpeedText;
    Ref<Image> SpeedBar;

    // Shows this car from now on, if it is the player's.
    void GetVehicle(Drv_CarControllerV3& car);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        using D = Drv_DashboardInputs;
        type.Field("NOSButtonLeft", &D::NOSButtonLeft);
        type.Field("NOSButtonRight", &D::NOSButtonRight);
        type.Field("SteerContainer", &D::SteerContainer);
        type.Field("inspBoosterChunkPrefab", &D::inspBoosterChunkPrefab);
        type.Field("inspBoosterChunkContainerLeft", &D::inspBoosterChunkContainerLeft);
        type.Field("inspBoosterChunkContainerRight", &D::inspBoosterChunkContainerRight);
        type.Field("ChunkBoosterRotationChange", &D::ChunkBoosterRotationChange);
        type.Field("SpeedText", &D::SpeedText);
        type.Field("SpeedBar", &D::SpeedBar);
    }

private:
    // Fills the container with as many chunks as the car can have.
    void MakeChunks(Object& container, std::vector<Ref<UIBoosterChunk>>& chunks) const;
    void ShowBoost();
    void ShowSpeed();

    Ref<Drv_CarControllerV3> carController;  // of the player's car; null until the car has appeared
    int lastSpeed = -1;                      // the speed that SpeedText shows; -1 while it shows none
    StaticString staticStringSpeed{3};       // writes the speed in three characters
    int _spawnListener = 0;  // the number under which this object listens to Drv_CarControllerV3::OnDrvPlayerSpawned
};

}  // namespace vexa
