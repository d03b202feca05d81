#pragma once

#include "core/values/StaticString.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "race/display/UIBoosterChunk.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/input/Drv_UIController.h"

namespace vexa {

// Speed and boost of the player's car.
class Drv_DashboardInputs : public Component {
public:
    static constexpr float ShownSpeed = 1.6f;  // the factor from the real km/h to those on the display

    Ref<Drv_UIController> NOSButtonLeft, NOSButtonRight;
    Ref<Object> SteerContainer;          // the driving buttons; hidden while the game drives the car
    std::string inspBoosterChunkPrefab;  // a template
    Ref<Object> inspBoosterChunkContainerLeft, inspBoosterChunkContainerRight;
    std::vector<Ref<UIBoosterChunk>> BoosterChunksImagesLeft, BoosterChunksImagesRight;
    float ChunkBoosterRotationChange = 0;  // degrees between neighbours
    float BoostFill = 0;                   // the car's boost, in chunks, as it is shown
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
    // Makes as many chunks from the template as the boost of the car has.
    void MakeChunks(Object& container, std::vector<Ref<UIBoosterChunk>>& chunks) const;
    void ShowBoost();
    void ShowSpeed();

    Ref<Drv_CarControllerV3> carController;
    int lastSpeed = -1;                 // on the display; -1 before the first
    StaticString staticStringSpeed{3};  // of three digits
    int _spawnListener = 0;
};

}  // namespace vexa
