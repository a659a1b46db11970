// Wind and tyres, and how speed and drifts change the sounds of a car: see CarAudio.h.
#include "engine/core/Frame.h"
#include "game/audio/CarAudio.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, Kovra::RoadSurfaceType;

namespace KovraAudio {

// ---- parameters

float CarAudio::Drift() const { return _handling ? _handling->DriftP() : 0; }

// Not clamped; 0 without a car or its handling. At a top speed of 50, a velocity of 35 gives 35 /
// 70 = 0.5, and 50 gives about 0.71, which leaves the rest of the range to boosts.
float CarAudio::Pace() const {
  constexpr float boostedTopSpeed = 1.4f;  // times the top speed
  return _car && _handling ? _handling->VelocityMagnitude() / (_car->GetTopSpeed() * boostedTopSpeed) : 0;
}

void CarAudio::UpdateParams() {
  constexpr float maxEngineSpeed = .85f;  // share of the range of "Speed" that acceleration uses
  constexpr float fullBoostTime = 8;      // s of boost until the parameter "time" reaches 1
  if (!CanPlay()) return;

  SetParameters(Sounds().EngineStart(), {{ParamPace, Pace()}});
  // The speed ratio is at most 1, so "Speed" stays at or below .85 here, however fast the car is.
  SetParameters(Sounds().EngineAcceleration(),
      {
          {ParamSpeed, Clamp01(_speedRatio * maxEngineSpeed)},
          {ParamPace, Pace()},
          {ParamSlipAngle, Drift()},
          {ParamTime, _timeValue},
      });
  // Boosting resets the time to 0, but it keeps counting after the boost, hence the clamp. After 2
  // s the parameter is 2 / 8 = 0.25.
  SetParameters(Sounds().EngineBoost(),
      {
          {ParamPace, Pace()},
          {ParamSlipAngle, Drift()},
          {ParamTime, Clamp01(_boostingTime / fullBoostTime)},
      });

  // Jumping has stopped the travel wind and started the airtime wind, so only the latter needs the
  // speed in the air.
  if (_state == DrivingState::Jumping) SetParameters(Sounds().CarAirtimeWind(), {{ParamSpeed, _speedRatio}});
  else UpdateTravelWind();
  SetParameters(Sounds().CarCollisionGrind(), {{ParamSpeed, _speedRatio}});
  UpdateTires();
}

void CarAudio::UpdateTravelWind() const {
  SetParameters(Sounds().CarTravelWind(), {{ParamSpeed, _speedRatio}, {ParamPace, Pace()}, {ParamSlipAngle, Drift()}});
}

void CarAudio::UpdateTires() const {
  constexpr float skidSpeedOffset = .5f;  // tyres also skid loudly at low speed
  // The sum isn't clamped: it runs from .5 at a standstill to 1.5 at a speed ratio of 1.
  SetParameters(Sounds().CarSurfaceSkid(), {{ParamSpeed, _speedRatio + skidSpeedOffset}, {ParamSlipAngle, Drift()}});
  SetParameters(Sounds().CarSurfaceRoll(), {{ParamSpeed, _speedRatio}, {ParamPace, Pace()}, {ParamSlipAngle, Drift()}});
}

// Fades out the sound of the idling engine while the driver revs the engine up, since revving has its own sound.
void CarAudio::UpdateIdleVolume() {
  if (!CanPlay()) return;
  constexpr float fadeOutRate = 20, fadeInRate = 6;  // share of the difference per second
  const float target = _idleRevUp ? 1 - _idleRevRatio : 1;
  // Runs on real time. With the needle at .7 the target is .3; a frame of 1/60 s covers a third of
  // the difference, so the volume falls from 1 to about .77.
  _idleRevVolume = engine::Lerp(_idleRevVolume, target, engine::Clock::realDelta * (_idleRevUp ? fadeOutRate : fadeInRate));
  Sounds().EngineIdle()->SetVolume(_idleRevVolume, _vehicleObject);
}

void CarAudio::UpdateWallGrinding() {
  if (!CanPlay()) return;
  const bool isGrinding = _handling && _handling->IsGrinding();
  if (isGrinding == _isWallGrinding) return;
  _isWallGrinding = isGrinding;
  if (!isGrinding) return Stop(Sounds().CarCollisionGrind());
  // This force is above the limit below which WallKnock ignores scraping, so the first contact can
  // be heard although _isWallGrinding is already set.
  WallKnock(/*force=*/.2f, /*impactPoint=*/{});
  Play(Sounds().CarCollisionGrind(), {{ParamSpeed, _speedRatio}});
}

// ---- wind

void CarAudio::StartWindAndTires() {
  // The flag stays false while audio is disabled, so a later call can still start the sounds.
  if (!_isEnabled || _areWindAndTiresStarted) return;
  _areWindAndTiresStarted = true;
  PlayTravelWind();
  PlaySurface();
}

void CarAudio::PlayTravelWind() {
  if (!_raceStarted) return;
  Play(Sounds().CarTravelWind());
  UpdateTravelWind();
}

void CarAudio::PlayAirtimeWind() { Play(Sounds().CarAirtimeWind(), {{ParamSpeed, _speedRatio}}); }

// ---- tyres

static const char* GetSurfaceValue(RoadSurfaceType type) {
  switch (type) {
    case RoadSurfaceType::Dirt: return "Dirt";
    case RoadSurfaceType::Water: return "Water";
    case RoadSurfaceType::Ice: return "Snow";
    default: return "Tarmac";
  }
}

void CarAudio::SelectSurface(Row<DAudio> sound) const { sound->Switch(GetSurfaceValue(_currentSurface), _vehicleObject); }

void CarAudio::PlaySurface() {
  SelectSurface(Sounds().CarSurfaceSkid());
  Play(Sounds().CarSurfaceSkid());
  SelectSurface(Sounds().CarSurfaceRoll());
  Play(Sounds().CarSurfaceRoll());
  UpdateTires();
}

void CarAudio::StopSurface() { Stop(Sounds().CarSurfaceSkid(), Sounds().CarSurfaceRoll()); }

// The surface is stored even if the tyres are silent, so that the next PlaySurface, for example
// after a landing, uses it. Restarting them in the air would make them audible during a jump.
void CarAudio::SwapSurface(RoadSurfaceType surface) {
  if (surface == _currentSurface) return;
  _currentSurface = surface;
  const bool areTiresHeard =
      _state == DrivingState::Starting || _state == DrivingState::Accelerating || _state == DrivingState::Boosting;
  if (!_isEnabled || !areTiresHeard) return;
  StopSurface();
  PlaySurface();
}

}  // namespace KovraAudio
