#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Material.h"
#include "protocol/GhostData.h"

namespace vexa {

// Leads an object along a recorded path.
class InterpolatingOpponentControl {
public:
    bool active = false;  // false until `Initialize`, and again at the end of the path

    // Begins to move `target` along the path `data`. The path isn't copied, so it must live on until the end is
    // reached.
    void Initialize(const Data3D& data, Object& target);
    void UpdateGhost(float timeDelta);

private:
    const Data3D* _data = nullptr;
    Ref<Object> _target;
    float _currentTime = 0;
    std::size_t _index = 0;  // of the last point that it has passed
};

// Drives a ghost car: a recorded lap, shown again. It is hidden while nothing plays.
class GhostPlayer : public Component {
public:
    using Materials = std::vector<std::shared_ptr<Material>>;

    // The ghost is fainter near the player's car. Up to a distance of FadeZoneAroundPlayer, its opacity is MinFade.
    // Over the next AlphaFadeDistanceTreshold metres, its opacity grows to MaxFade.
    float MinFade = 0.3f, MaxFade = 1;
    float FadeZoneAroundPlayer = 3;        // metres
    float AlphaFadeDistanceTreshold = 12;  // metres
    // How fast the ghost vanishes at its lap's end: after 1 / EndFadeSpeed seconds a third is left.
    static constexpr float EndFadeSpeed = 3;

    // Reads the lap before it is wanted, so that no frame waits for it.
    void Load(const GhostData& ghostData);
    // Plays the lap from its start; `target` is the ghost car's object. When the recording can't be read, the ghost
    // stays hidden.
    void StartPlaying(const GhostData& ghostData, Object& target);
    // Makes the ghost fainter near the player's car, and lets it fade out at the end of its lap.
    void SetFade(float distanceToPlayer, const Materials& materials);

    float GhostLenght() const { return _length; }
    float GhostCurrentTime() const { return _currentTime; }
    bool StartEndFade() const { return _length - _currentTime < 1; }  // in the lap's last second

    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("MinFade", &GhostPlayer::MinFade);
        type.Field("MaxFade", &GhostPlayer::MaxFade);
        type.Field("FadeZoneAroundPlayer", &GhostPlayer::FadeZoneAroundPlayer);
        type.Field("AlphaFadeDistanceTreshold", &GhostPlayer::AlphaFadeDistanceTreshold);
    }

private:
    InterpolatingOpponentControl _opponentControl;
    Data3D _path;
    std::string _loaded;                  // the recording from which _path was read
    float _length = 0, _currentTime = 0;  // seconds
    float _opacity = 1;
};

}  // namespace vexa
