#include "multiplayer/MultiplayerCar.h"

#include <algorithm>
#include <cmath>

#include "core/values/EnvironmentSettings.h"
#include "engine/base/Application.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "multiplayer/KeepApart.h"
#include "multiplayer/OnlineRace.h"
#include "protocol/relay/Bytes.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "race/rules/CarPerformanceEqualizer.h"
#include "relay/session/GameHelper.h"
#include "track/rules/KillCarWhenOffRoad.h"
#include "track/rules/KillCarWhenStuck.h"
#include "vehicle/drive/CarHull.h"
#include "vehicle/drive/Drv_Chassis.h"

namespace vexa {

static const RegisterComponent<MultiplayerCar> registered("MultiplayerCar");

// After this many seconds, cars further back are made faster. Until then, all cars keep their own speed.
static constexpr float EqualizedAfter = 10;

void MultiplayerCar::Init(std::shared_ptr<relay::Player> player) {
    Player = std::move(player);
    _car = Owner().Get<CarBaseData>();
    _layer = Owner().Layer();
    SetRemote(!IsDrivenHere());
    if (_isRemote)  // until its driver is heard, the car stands on the grid
        _history.Add({.Position = Owner().Position(), .Orientation = Owner().Rotation()});
    else
        Owner().GetOrAdd<CarPerformanceEqualizer>().Initialize(*_car->drv(), *_car, EqualizedAfter);
    // The member stays longer than his car: between two races, news of the old car may still come.
    const Ref<MultiplayerCar> self = this;
    Player->RegisterItem({
        .ItemId = relay::PlayerItem::CarId,
        .Item = &Owner(),
        .SendInterval = 0.05f,  // without effect: Player::Update sends all items equally often
        .OnReceiveData =
            [self](std::string_view bytes, std::size_t offset) {
                if (self) self->OnDataReceived(bytes, offset);
            },
        .GetBytes = [this] { return GetData(); },  // asked for only by this car, in OnFixedStep
        .OnKilled =
            [self](int reason) {
                if (self) self->OnReceiveCarKilled(reason);
            },
    });
}

// A remote car goes where it is put: its physics, its driver and its checks are off.
void MultiplayerCar::SetRemote(bool remote) {
    _isRemote = remote;
    Drv_CarControllerV3& controller = *_car->drv();
    controller.rigid().SetKinematic(remote);
    controller.SetEnabled(!remote);
    if (Component* driver = controller.AiCarController) driver->SetEnabled(!remote);
    for (Component* check :
         std::initializer_list<Component*>{Owner().Get<KillCarWhenStuck>(), Owner().Get<KillCarWhenOffRoad>()})
        if (check) check->SetEnabled(!remote);
}

std::string MultiplayerCar::GetData() const {
    const Drv_CarControllerV3& controller = *_car->drv();
    MultiplayerData data;
    const OnlineRace* race = OnlineRace::Current();
    data.Timestamp = race ? race->Now() : relay::GameHelper::Session().ServerTimeTcp();
    data.Position = controller.rigid().StepPosition();
    data.Orientation = controller.rigid().StepRotation();
    for (std::size_t i = 0; i < std::min(data.Wheels.size(), controller.allWheelColliders.size()); ++i) {
        const Drv_WheelCollider& wheel = *controller.allWheelColliders[i];
        const auto effect = wheel.Effects.ShownGroundEffect();
        data.Wheels[i] = {wheel.IsLeavingSkidMarks(), wheel.IsSlipping(),
                          effect.Index < 0 ? MultiplayerData::NoParticles : static_cast<std::uint8_t>(effect.Index),
                          effect.From, effect.To};
    }
    data.Boosting = controller.Boost.IsBoosting();
    return data.GetBytes();
}

static constexpr double LongestLead = 1;    // seconds that a driver's clock may be ahead
static constexpr float SecondsOffRoad = 1;  // from when a car leaves the road to when it is put back

void MultiplayerCar::OnDataReceived(std::string_view bytes, std::size_t offset) {
    const MultiplayerData sample = MultiplayerData::Parse(bytes, offset);
    if (!_isRemote) return;
    // A sample that comes right after the car has left the road still tells the old place.
    if (_sinceKill < SecondsOffRoad) return;
    const bool hadGuess = _history.Count() > 1;  // a single sample doesn't tell where the car goes
    const double now = OnlineRace::Current() ? OnlineRace::Current()->StepEnd() : sample.Timestamp;
    // A sample from far in the future would make all true ones seem old.
    if (sample.Timestamp >= now + LongestLead) return;
    const Vector3 before = hadGuess ? Guess(now).Position : Vector3{};
    _history.Add(sample);
    _velocity = _history.Velocity();
    if (const OnlineRace* race = OnlineRace::Current(); race && race->GetTrack() && race->HasStarted()) {
        _pace.Follow(sample.Position, sample.Timestamp, race->GetTrack()->CenterLine());
        WatchForRams(sample, now);
    }
    // The sample has moved the guess. The car is still shown at the old guess, and glides from there to the new one.
    if (hadGuess) _error += before - Guess(now).Position;
}

// Seconds. WatchForRams ignores an older sample: it can't tell well enough where the player's car was so long ago.
static constexpr double OldestSample = 0.4;
static constexpr float SameWay = 0.8f;  // least cosine between the directions of two cars that race side by side

// Notes where the player's car was, seen from this car, at the moment of the sample.
void MultiplayerCar::WatchForRams(const MultiplayerData& sample, double now) {
    const CarBaseData* own = OnlineRace::Current()->GetRace()->Player.PlayerCar;
    const double ago = now - sample.Timestamp;
    // A ghost goes through other cars, so it rams nobody.
    if (!own || _isGhost || ago > OldestSample) return _rams.Reset();
    const Body& body = own->drv()->rigid();
    const Vector3 forward = sample.Orientation * Vector3::Forward, right = sample.Orientation * Vector3::Right;
    const Vector3 ownPlaceThen = body.StepPosition() - body.Velocity() * static_cast<float>(ago);
    const Vector3 toOwn = ownPlaceThen - sample.Position;
    if (Dot(forward, own->Owner().Forward()) < SameWay) return _rams.Reset();
    _rams.NotePlace(Dot(toOwn, right), Dot(toOwn, forward), now);
}

void MultiplayerCar::OnReceiveCarKilled(int) {
    if (!_isRemote || _sinceKill < BetweenKills) return;
    _sinceKill = 0;
    _isOffRoad = true;
    _history.Clear();
    _pace.Stop();
    _rams.Reset();
    _error = _step = {};
    SetGhost(true);  // nobody hits what he doesn't see
    if (Drv_Chassis* chassis = _car->drv()->ChassisScript()) chassis->SetPlayerCarVisible(false);
    _car->drv()->DisableCarManualEvent();  // tells displays and sounds that it has left the road
}

void MultiplayerCar::SendCarKillMessage(KillReason reason) {
    std::string bytes;
    AddBytes(bytes, static_cast<std::int64_t>(Player->ID));
    AddBytes(bytes, static_cast<std::int16_t>(reason));
    relay::GameHelper::Session().Send({std::move(bytes), Message::CarKilled});
}

void MultiplayerCar::OnFixedStep() {
    if (!Player || !_car) return;
    if (!IsDrivenHere()) return Follow();
    if (_isRemote) TakeOver();
    SoftenHit();
    PushOut();
    if (relay::GameHelper::Session().netClient->IsConnected()) Player->Update(Time::Delta());
}

// Counts seconds that this car has cost the player by standing in his way. After too many it becomes a ghost.
void MultiplayerCar::BlameFor(float seconds) {
    OnlineRace& race = *OnlineRace::Current();
    _rams.NoteLoss(seconds, race.StepEnd());
    // All bots are also watched as if they were one car: a single person's game drives them.
    if (Player->IsBot) race.WatchOfBots.NoteLoss(seconds, race.StepEnd());
}

static constexpr float Nearby = 8;      // metres between the middles of two cars that may touch
static constexpr float Reach = 1;       // metres between two bodies that may have touched in the last step
static constexpr float LeastAhead = 3;  // metres from middle to middle; a car that is less far ahead is beside this one
static constexpr float Regained = 5;    // metres a second that a slowed car gains in a second

// Corrects the speed after a touch with a car that is driven elsewhere: such a car gives way to nothing.
void MultiplayerCar::SoftenHit() {
    Body& body = _car->drv()->rigid();
    const Vector3 before = _velocity;  // as it was before the last step
    const Vector3 after = body.Velocity();
    _velocity = after;
    const Vector3 place = Owner().Position();
    std::vector<float> speeds;              // of the touched cars
    std::vector<MultiplayerCar*> blockers;  // touched cars that are ahead of the player
    OnlineRace* race = OnlineRace::Current();
    for (MultiplayerCar* other : race ? race->Cars() : std::vector<MultiplayerCar*>()) {
        const Vector3 toOther = other->Owner().Position() - place;
        if (other->IsDrivenHere() || other->_isGhost || Length(toOther) >= Nearby ||
            !AreTouching(Owner(), other->Owner(), Reach))
            continue;
        speeds.push_back(other->ToldSpeed());
        const bool isAhead = Dot(toOther, Owner().Forward()) > LeastAhead;
        if (isAhead && Player->IsMe && race->HasStarted()) blockers.push_back(other);
    }
    if (speeds.empty()) return;
    _velocity = VelocityAfterHit(before, after, speeds);
    body.SetVelocity(_velocity);
    const float slower = std::max(Length(before) - Length(_velocity), 0.0f);
    const float secondsToRegain = slower / Regained;
    // Each blocker is blamed for the moment of the touch, and for the time that the player needs to regain his speed.
    for (MultiplayerCar* other : blockers) other->BlameFor(Time::Delta() + secondsToRegain);
    // All cars are also watched together, since blockers may take turns. Mere touches don't count here: those of all
    // cars would add up during the race.
    if (!blockers.empty()) race->WatchOfBlockers.NoteLoss(secondsToRegain, race->StepEnd());
}

static constexpr float Gap = 0.3f;         // metres between two bodies at which a ghost may be solid again
static constexpr float PushedOut = 5;      // metres a second that a car gains to the side, in a second
static constexpr float SamePlace = 0.05f;  // metres to the side; two cars that are closer stand in one place

// After a stall, a remote car may stand inside this one, as a ghost. Then this car moves aside, because the ghost can
// become solid only when the two have parted.
void MultiplayerCar::PushOut() {
    const OnlineRace* race = OnlineRace::Current();
    for (MultiplayerCar* other : race ? race->Cars() : std::vector<MultiplayerCar*>()) {
        if (!other->_isGhostInside || !AreTouching(Owner(), other->Owner(), Gap)) continue;
        if (Player->IsMe && race->HasStarted()) other->BlameFor(Time::Delta());
        const Vector3 right = Owner().Right();
        const float side = Dot(other->Owner().Position() - Owner().Position(), right);
        // True when the other car is on the right. When two cars stand in one place, their members' ids decide.
        const bool isRight = std::abs(side) < SamePlace ? Player->ID < other->Player->ID : side > 0;
        Body& body = _car->drv()->rigid();
        body.SetVelocity(body.Velocity() + right * ((isRight ? -1.0f : 1.0f) * PushedOut * Time::Delta()));
    }
}

// Called when the game that drove this car has left the race. From now on this game drives the car, and begins with the
// speed that it had.
void MultiplayerCar::TakeOver() {
    Body& body = _car->drv()->rigid();
    const Vector3 velocity = body.Velocity();
    if (_isOffRoad || _isBlinkedOut)
        if (Drv_Chassis* chassis = _car->drv()->ChassisScript()) chassis->SetPlayerCarVisible(true);
    _isOffRoad = _isBlinkedOut = false;
    SetRemote(false);
    SetGhost(false);
    body.SetVelocity(velocity);
    _velocity = velocity;
    const OnlineRace* race = OnlineRace::Current();
    Track* track = race ? race->GetTrack() : nullptr;
    if (auto* opponent = dynamic_cast<OpponentAICar*>(_car.Get()); opponent && track)
        OpponentCarBuilder::LetGameDrive(*opponent, *track);
}

// The most seconds for which a car goes on as it was moving. If it went on so for longer, a stalled link would send it
// off the road.
static constexpr double LongestGuess = 0.6;

double MultiplayerCar::GuessReach() const {
    const float limit = EnvironmentSettings::Active().MaxCarMovementLerp;
    const bool hasLimit = limit > 0;
    if (!hasLimit || _history.Count() < 2) return LongestGuess;
    // The limit is a point in time, counted in intervals between samples: 1 is the moment of the newest sample, and 2
    // is one interval later.
    const float intervalsAfterNewest = limit - 1;
    return std::min(LongestGuess, static_cast<double>(intervalsAfterNewest) * _history.Interval());
}

static constexpr double LongestOnRoad = 6;  // the most seconds for which an unheard car goes on along the road

// Where the car probably is at `time` in its driver's game. When the newest sample is older than GuessReach allows,
// the car goes on along the road, unless it has finished the race.
MultiplayerData MultiplayerCar::Guess(double time) const {
    const double reach = GuessReach();
    MultiplayerData guess = _history.At(time, reach);
    const OnlineRace* race = OnlineRace::Current();
    const Track* track = race && _car->drv()->canControl() ? race->GetTrack() : nullptr;
    const Spline* road = track ? track->CenterLine() : nullptr;
    if (!road || road->Length() <= 0) return guess;
    // Seconds for which the car has gone on along the road. They begin at the green light at the earliest: before it,
    // no car drove.
    const double alongRoad = std::min(time - _history.Newest().Timestamp - reach, race->RaceTime());
    if (alongRoad > 0) DriveOn(guess, *road, ToldSpeed(), static_cast<float>(std::min(alongRoad, LongestOnRoad)));
    return guess;
}

static constexpr double LongestSilence = 1;  // seconds without news, after which a car is a ghost: it may be elsewhere
static constexpr float FarOff = 3;           // metres; a car that is shown farther from where it should be is a ghost

void MultiplayerCar::Follow() {
    if (!_isRemote) SetRemote(true);
    _sinceKill += Time::Delta();
    const OnlineRace* race = OnlineRace::Current();
    if (_history.IsEmpty() || !race) return;
    if (_isOffRoad) {
        // The first sample after a car has left the road tells where the car was put back.
        _isOffRoad = _isPlaced = _isBlinkedOut = false;
        if (Drv_Chassis* chassis = _car->drv()->ChassisScript()) chassis->SetPlayerCarVisible(true);
        _car->drv()->rigid().SetKinematic(true);  // SetPlayerCarVisible has let physics move the car
    }
    // Shows the car where it is in its driver's game now. So two drivers side by side see the same.
    const double time = race->StepEnd() - EnvironmentSettings::Active().ExtraOffsetForTimestamp;  // 0 in MainScene.json
    const MultiplayerData target = Guess(time);
    const Vector3 before = Owner().Position();
    const Vector3 place = _isPlaced ? Glide(before, target.Position) : KeepOff(target.Position);
    _shownOrientation = _isPlaced ? Slerp(_shownOrientation, target.Orientation, 0.5f) : target.Orientation;
    Owner().SetPlace(place, _shownOrientation);
    const bool isShunned = _rams.IsShunned(time) || race->WatchOfBlockers.IsShunned(time) ||
                           (Player->IsBot && race->WatchOfBots.IsShunned(time));
    // In a doubtful place the car must be a ghost: a solid car might throw another one into the air.
    const bool isPlaceDoubtful = time - _history.Newest().Timestamp > LongestSilence || Length(_error) > FarOff;
    // A car that stands, crawls or drives the wrong way isn't racing. As a ghost it is in nobody's way.
    if (race->HasStarted()) SetGhost(!_pace.IsRacing() || isShunned || isPlaceDoubtful);
    const bool wasPlaced = std::exchange(_isPlaced, true);
    Show(target, wasPlaced ? (place - before) / Time::Delta() : Vector3{});
}

// Whether this car stands inside a car that is driven here. A ghost counts as inside until there is a gap between the
// two cars.
bool MultiplayerCar::IsInsideAnother() const {
    return std::ranges::any_of(OnlineRace::Current()->Cars(), [&](const MultiplayerCar* other) {
        return other != this && other->IsDrivenHere() &&
               (IsPutInto(Owner(), other->Owner()) || (_isGhost && AreTouching(Owner(), other->Owner(), Gap)));
    });
}

// Makes the car a ghost, or solid again. While a remote car stands inside another car, it stays a ghost in any case.
void MultiplayerCar::SetGhost(bool ghost) {
    _isGhostInside = !ghost && _isRemote && IsInsideAnother();
    const bool wasGhost = std::exchange(_isGhost, ghost || _isGhostInside);
    if (_isGhost == wasGhost) return;
    _ghostSince = Time::Now();
    Owner().SetLayer(_isGhost ? Physics::Layer("GhostCar") : _layer, WithChildren);
}

static constexpr double BlinkSeconds = 0.4, HiddenSeconds = 0.1;  // a ghost is hidden for the last part of each blink

void MultiplayerCar::Blink() {
    const OnlineRace* race = OnlineRace::Current();
    // Each blink begins with the car in sight. So a car that is a ghost only for a moment doesn't blink.
    const double inBlink = std::fmod(Time::Now() - _ghostSince, BlinkSeconds);
    // After the player's finish no ghost blinks: he needs no warning any more.
    const bool hide = _isGhost && race && !race->IsPlayerHome() && inBlink > BlinkSeconds - HiddenSeconds;
    if (_isOffRoad || hide == _isBlinkedOut) return;
    _isBlinkedOut = hide;
    for (MeshRenderer* renderer : Owner().GetAllInChildren<MeshRenderer>(InactiveToo)) renderer->SetEnabled(!hide);
}

static constexpr float ErrorFades = 0.12f;  // share of `_error` that fades in a step
static constexpr float FastestFade = 0.6f;  // metres in a step
static constexpr float LargestError = 40;   // metres; when the error is larger, the car was put elsewhere
static constexpr float HardestTurn = 0.5f;  // metres by which a step may differ from the one before

// Returns the next place on the way to the target, so that the eye sees the car drive and not jump. `before` is where
// the car is shown now. `_error` leads from the target to where the car is shown.
Vector3 MultiplayerCar::Glide(Vector3 before, Vector3 target) {
    // The error fades little by little.
    if (const float wrong = Length(_error); wrong > 0) _error -= _error * std::min(ErrorFades, FastestFade / wrong);
    // The car's step differs only a little from its last one.
    const Vector3 wantedStep = KeepOff(target + _error) - before, change = wantedStep - _step;
    const float sudden = Length(change);
    _step = sudden > HardestTurn ? _step + change * (HardestTurn / sudden) : wantedStep;
    const Vector3 place = before + _step;
    _error = place - target;
    const bool canGlide = Length(_error) <= LargestError;
    if (canGlide) return place;
    // The car was put elsewhere, and jumps there.
    _error = _step = {};
    return KeepOff(target);
}

void MultiplayerCar::Show(const MultiplayerData& data, Vector3 velocity) {
    Drv_CarControllerV3& controller = *_car->drv();
    const float speed = Dot(velocity, Owner().Forward());
    // The car turns a little later here than in its driver's game. The front wheels are shown turned by several times
    // the angle that is still missing.
    const float missingTurn = SignedAngle(Owner().Forward(), data.Orientation * Vector3::Forward, Vector3::Up);
    const float steering = std::clamp(missingTurn * 8, -controller.SharpestSteering, controller.SharpestSteering);
    controller.ShowDriving(speed, steering, data.Boosting);
    if (Application::IsHeadless()) return;
    for (std::size_t i = 0; i < std::min(data.Wheels.size(), controller.allWheelColliders.size()); ++i) {
        const MultiplayerData::Wheel& told = data.Wheels[i];
        Drv_WheelCollider& wheel = *controller.allWheelColliders[i];
        wheel.WheelCollider()->StandOnGround();
        const int index = told.GroundParticleIndex == MultiplayerData::NoParticles ? -1 : told.GroundParticleIndex;
        wheel.Effects.ShowGroundEffect({index, told.GroundParticleStartSize, told.GroundParticleEndSize});
        if (!told.GroundTakesMarks) {
            wheel.Effects.ShowSkidMark(false, false, {}, {});  // ends the mark
            continue;
        }
        constexpr float deepest = 4;  // metres below the wheel
        const RayHit ground =
            Physics::Ray(wheel.Owner().Position(), -Vector3::Up, deepest, wheel.WheelCollider()->ScanLayers());
        if (ground) wheel.Effects.ShowSkidMark(true, told.IsSlipping, ground.Point, ground.Normal);
    }
}

// Keeps this car out of those that are driven here: a guess must not throw a driver off the road.
Vector3 MultiplayerCar::KeepOff(Vector3 target) const {
    const OverlapCheckType check = EnvironmentSettings::Active().CarOverlapCheckingType;
    if (check == OverlapCheckType::None || _isGhost) return target;
    std::vector<Vector3> others;
    for (const MultiplayerCar* other : OnlineRace::Current()->Cars())
        if (other != this && other->IsDrivenHere()) others.push_back(other->Owner().Position());
    return KeepApart(check, Owner().Position(), target, others);
}

void MultiplayerCar::OnFrame() {
    if (!_isRemote || Application::IsHeadless()) return;
    Blink();
    Drv_CarControllerV3& controller = *_car->drv();
    // The bodies of people's cars sway.
    if (Drv_Chassis* chassis = controller.ChassisScript(); chassis && controller.IsPlayer) chassis->MyUpdate();
    for (Drv_WheelCollider* wheel : controller.allWheelColliders) wheel->WheelCollider()->ShowVisual();
}

}  // namespace vexa
