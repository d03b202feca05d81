/*
 * Replays a recorded lap by moving an object between timed points, and sets the opacity of its
 * materials. Loading unpacks the recording, starting hands the path to the control, and each frame
 * then advances both. The player and the control keep separate clocks, which start at 0 and gain
 * the same frame time, so the fade stays in step with the movement.
 */
#include "race/drivers/GhostPlayer.h"

#include <exception>

namespace vexa {

static RegisterComponent<GhostPlayer> registered("GhostPlayer");

void InterpolatingOpponentControl::Initialize(const Data3D& data, Object& target) {
    _data = &data;
    _target = &target;
    _currentTime = 0;
    _index = 0;
    active = true;
    UpdateGhost(0);
}

void InterpolatingOpponentControl::UpdateGhost(float timeDelta) {
    if (!active || !_target) return;
    _currentTime += timeDelta;
    const std::vector<DataPoint>& points = _data->Points;
    while (_index + 1 < points.size() && points[_index + 1].TimeStamp < _currentTime) ++_index;
    // With no next point left, `to` becomes `from`, and this last call puts the target exactly on
    // the final point.
    active = _index + 1 < points.size();
    const DataPoint& from = points[_index];
    const DataPoint& to = active ? points[_index + 1] : from;
    const float span = to.TimeStamp - from.TimeStamp;
    // Between points at 2.0 s and 2.5 s, a time of 2.1 s gives 0.2. Points with equal time stamps
    // give 0 instead of a division by zero.
    const float share = span > 0 ? Clamp01((_currentTime - from.TimeStamp) / span) : 0;
    _target->SetPlace(Lerp(from.Position(), to.Position(), share), Slerp(from.Rotation(), to.Rotation(), share));
}

void GhostPlayer::Load(const GhostData& ghostData) {
    // An empty recording is read each time, so that the error below is logged.
    const bool isLoaded = !_loaded.empty() && ghostData.Data == _loaded;
    if (isLoaded) return;
    // The control points into `_path`, so it must stop before the path is emptied.
    _opponentControl.active = false;
    _path = {};
    // Noted before unpacking, so a non-empty recording that fails isn't unpacked again at the next
    // call.
    _loaded = ghostData.Data;
    try {
        _path = ghostData.Unpack();
    } catch (const std::exception& failure) {
        LogError(Owner().Name + " has no lap to show: " + failure.what());
    }
}

void GhostPlayer::StartPlaying(const GhostData& ghostData, Object& target) {
    Load(ghostData);
    Owner().SetActive(!_path.Points.empty());
    if (_path.Points.empty()) return;
    _length = _path.Points.back().TimeStamp;
    _currentTime = 0;
    _opacity = 1;
    _opponentControl.Initialize(_path, target);
}

void GhostPlayer::OnFrame() {
    if (_length == 0) return;  // it waits for the start
    _currentTime += Time::Delta();
    if (_opponentControl.active)
        _opponentControl.UpdateGhost(Time::Delta());
    else
        Owner().SetActive(false);
}

void GhostPlayer::SetFade(float distanceToPlayer, const Materials& materials) {
    const bool isInLastSecond = StartEndFade();
    if (isInLastSecond) {
        _opacity = Lerp(_opacity, 0.0f, Clamp01(Time::Delta() * EndFadeSpeed));
    } else {
        // With the default values, 9 metres give (9 - 3) / 12 = 0.5, and so an opacity of 0.65.
        const float away = Clamp01((distanceToPlayer - FadeZoneAroundPlayer) / AlphaFadeDistanceTreshold);
        _opacity = Lerp(MinFade, MaxFade, away);
    }
    for (const std::shared_ptr<Material>& material : materials)
        material->SetFloat("_Transparency", _opacity);  // 1: opaque
}

}  // namespace vexa
