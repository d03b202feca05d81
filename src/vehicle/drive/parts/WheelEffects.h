#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/SkidStrips.h"
#include "vehicle/drive/Drv_GroundMaterials.h"

namespace vexa {

class Drv_WheelCollider;

// What a wheel leaves behind: smoke of its tyre, dust of the ground, and marks on it. Nothing here moves the car.
class WheelEffects {
public:
    explicit WheelEffects(Drv_WheelCollider& wheel) : _wheel(wheel) {}

    // Seconds for which a tyre must slide before it smokes. The smoke of a shorter slide would be a single puff, which
    // looks like a ball on the road.
    static constexpr float SkidBeforeSmoke = 0.12f;

    Ref<Particles> WheelSmokeParticle;
    // The colours of the dust, which the smoke takes over on loose ground. Empty where the smoke has its own colour.
    std::vector<Color> SmokeTints;

    // Makes the smoke of the tyre.
    void SetWheelSmokeParticle(Object& parent, float radius);
    // Makes the dust of every ground.
    void SetParticleEffects(Object& parent);
    // Finds the SkidStrips of the scene, which draw the marks.
    void FindSkidMarks();
    bool IsInitialized() const { return _isSmokeSetUp && _isDustSetUp; }

    // Called when the wheel comes onto other ground.
    void ChangeGround(const GroundMaterialFrictions& entry, std::size_t index);
    // Called in each step in which the wheel is on the ground. On dusty ground (`ground.HitToPlayParticles`), the wheel
    // throws up dust whenever the car is fast enough. On any other ground, it does so only while it slips.
    void SetGroundEffects(const GroundMaterialFrictions& ground);
    void DisableCurrentGroundParticles();
    void DisableAllParticles();
    // Called in each step: the tyre smokes when it has skidded for long enough.
    void ShowSmoke(bool skidding);
    // Called in each step. `canLeaveMark` is true while the wheel is on ground that shows marks. `slipping` is true
    // while the tyre also slips on that ground. `point` is where the wheel touches the ground.
    void ShowSkidMark(bool canLeaveMark, bool slipping, Vector3 point, Vector3 normal);

    // The dust that the wheel throws up. Index is the ground's entry in Drv_GroundMaterials; -1 is no dust.
    struct GroundEffect {
        int Index = -1;
        float From = 0, To = 0;  // smallest and largest size of a new particle
    };
    GroundEffect ShownGroundEffect() const;
    // For a car that is driven on another device, which tells what its wheels do.
    void ShowGroundEffect(const GroundEffect& effect);

private:
    void AddGroundParticles(const GroundMaterialFrictions& ground, Object& parent);
    void SetGroundSize(float from, float to);

    Drv_WheelCollider& _wheel;
    Ref<SkidStrips> _skidmarks;
    std::vector<Ref<Particles>> _allWheelParticles;  // the dust of each ground entry
    std::vector<Vector2> _groundSizes;               // authored particle sizes of each such dust: smallest and largest
    // The dust of the ground that is under the wheel now, and its authored particle sizes.
    Particles* _groundParticles = nullptr;
    Vector2 _groundSize;
    float _dustGrowth = 0;         // how far the dust has grown: 0 is no dust, 5 is dust of its full size
    float _smokeRate = 0;          // the authored rate of the smoke, for a fast car; a slow car's tyres smoke less
    float _skidded = 0;            // seconds for which the tyre has skidded without a break
    float _skidMarkIntensity = 0;  // how dark the mark is now
    int _lastSkidmark = -1;        // number of the mark's last point; -1 begins a new mark
    bool _smokes = false;
    bool _isSmokeSetUp = false, _isDustSetUp = false;
};

}  // namespace vexa
