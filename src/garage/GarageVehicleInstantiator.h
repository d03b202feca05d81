#pragma once

#include "core/UseEngine.h"
#include "gamedata/CarLook.h"

namespace vexa {

struct CardAssetData;
struct CarValues;
struct InventoryCarData;
struct PlayerEditedEvent;

// Builds the car or the part that the menu shows in 3D. It turns slowly, and a finger turns it faster.
class GarageVehicleInstantiator : public Component {
public:
    Ref<Object> inspPreviewParent;
    Ref<Object> Plate;  // turns below the car
    Ref<Object> Eye;    // the camera
    Vector3 FarPlace;   // where the camera stands on the race page
    Vector3 NearPlace;  // where the camera stands on a car's own page
    Vector3 LowPlace;   // from here the camera sees the car in the upper half of the picture
    // From a car that is taller than this, the camera moves back, so that the roof doesn't cover the car's name.
    float Headroom = 1.5f;  // metres
    float Heading = 130;    // degrees: where a car or a part points when it appears
    float RestSpeed = 20;   // degrees a second that the car turns by itself

    // The one in the menu; null outside of it.
    static GarageVehicleInstantiator* Instance();

    // Shows the car in its owner's paint, with him at the wheel. A car that stands there already is only painted.
    void Initialize(const InventoryCarData& car);
    void Initialize(const CardAssetData& part);
    // Gives the shown car another skin and other paints.
    void Wear(const CarLook& look);
    const CarLook& Look() const { return _look; }
    void DestroyPreview();
    // Turns the car by `degrees`, because a finger drags it. After the finger has let go, the car slowly returns to
    // RestSpeed.
    void Turn(float degrees);
    // Brings the camera near, to the details of a car, or back.
    void LookClosely(bool closely);
    // Moves the camera so that the car is seen above cards in the lower half of the screen, or back.
    void MakeRoomBelow(bool room);
    // Lets the car jump for joy.
    void Celebrate();

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("inspPreviewParent", &GarageVehicleInstantiator::inspPreviewParent);
        type.Field("Plate", &GarageVehicleInstantiator::Plate);
        type.Field("Eye", &GarageVehicleInstantiator::Eye);
        type.Field("FarPlace", &GarageVehicleInstantiator::FarPlace);
        type.Field("NearPlace", &GarageVehicleInstantiator::NearPlace);
        type.Field("LowPlace", &GarageVehicleInstantiator::LowPlace);
        type.Field("Headroom", &GarageVehicleInstantiator::Headroom);
        type.Field("Heading", &GarageVehicleInstantiator::Heading);
        type.Field("RestSpeed", &GarageVehicleInstantiator::RestSpeed);
    }

private:
    void SeatOwner();  // gives the driver the helmet of the player's avatar
    void OnPlayerEdited(const PlayerEditedEvent&) { SeatOwner(); }
    void Show(Object& preview, const std::string& id);
    void MoveEye(Vector3 place);
    // The place, moved back until a tall car is seen as a whole.
    Vector3 WithHeadroom(Vector3 place) const;

    std::string _shown;               // the id of the shown car or part
    const CarValues* _car = nullptr;  // the shown car; null for a part
    CarLook _look;
    float _height = 0;
    float _turned = 0;     // degrees by which the car or part has turned since it appeared
    float _speed = 0;      // degrees a second
    bool _isHeld = false;  // from the moment when a finger begins to turn the car or part until it lets go
};

}  // namespace vexa
