#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/AudioManager.h"
#include "game/audio/CarAudio.h"
#include "game/data/device/DPurpose.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/SkidLine.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/services/DAchievements.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

static bool IsRunning() { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }

void DriftCar::EachFrame() {
  if (!GameEngine::InstanceOrDefault() || !_handling || !vehicle) return;
  const float delta = Timers::GameDT();
  if (IsPlayer) UpdateCurrentTrackPiece();
  CountTimers(delta);
  SnapshotState(delta);
  if (IsPlayer) engine::ShaderGlobals().SetFloat("_CarY", object->Transform()->Position().y);
  if (!IsPlayer && DidCrash) {
    if (!_isAnimated) HandleAICrash(delta);
    return;
  }
  DriveOrPlay(delta);
  if (GameEngine::PlayerCar()) _distanceToPlayer = engine::Distance(object->Transform()->Position(), GameEngine::CarPosition());
}

void DriftCar::CountTimers(float delta) {
  constexpr float catchesUp = .4f;  // s
  _landed = std::max(0.f, _landed - delta / catchesUp);
  _timeAtLastHit += delta;
  for (float* timer : {&_damageCooldown, &_bumpDamageBuffer, &_bumpDamageSecondaryBuffer, &_explosionShockwaveCooldown})
    *timer -= delta;
  if (isTakedownTarget && !_isAnimated && IsRunning()) takedownEvasionTimer -= delta * takedownEvasionTimerDepletionMultiplier;
}

void DriftCar::DriveOrPlay(float delta) {
  if (!_isAnimated) InputSteering();
  TrackDistance();
  if (IsRunning()) AddToStatsAndBoost(Data_Gameplay::StatsTracking().DriveTime(), delta, false);
  if (!_isAnimated) CheckCloseCalls(delta);
  if (IsPlayer) FeelSlipstream(delta);
  SmokeAndSpray(delta);
  CalculatePositionOnTrack(false, _isAnimated);
  if (!_isAnimated) {
    CheckIfCarLeftLevel(delta);
    TrackTime(delta);
  }
  UpdateElapsedTime();
  if (_isAnimated) return;
  FindRespawnLocation(delta);
  UpdateInvincibility(delta);
  UpdateHitFlash(delta);
}

void DriftCar::InputSteering() {
  Ref<GameEngine> race = GameEngine::Instance();
  const bool navigated = Navigator() && Navigator()->HasControl();
  float steer = _primaryInput->CurrentSteer();
  if (IsPlayer) {
    if (navigated) steer = Navigator()->CurrentSteer();
    _handling->linkHandlingToCamera = !navigated;
  }
  if (race->EngineState() == ENGINESTATE::raceIntro && race->CurrentScriptedSequence()) steer *= race->GlobalCarSpeed();
  if (!IsPlayer || navigated) _handling->ApplyAISteering(steer);
  else _handling->ApplyPlayerSteering(steer);
}

// ---- statistics; driving well fills the boost meter

void DriftCar::AddToStatsAndBoost(Row<DStatsTracking> stat, float increaseAmount, bool showInHUD) {
  if (IsPlayer) GameEngine::StatsTracking().AddToStat(stat, increaseAmount, showInHUD);
  auto& rows = Data_Gameplay::StatsTracking();
  const float worth = stat == rows.DriftTime()                  ? .1f
      : stat == rows.AirTime()                                  ? .4f
      : stat == rows.CloseCalls() || stat == rows.Destruction() ? 1.f
                                                                : 0.f;
  _handling->AddToBoostMeter(stat->boostRefillMultiplier * increaseAmount, worth);
}

void DriftCar::TrackDistance() {
  const float increase = _trackProgressMaxThisRace - _trackProgressPrevDistanceTracking;
  if (!IsRunning() || increase <= 0) return;
  _trackProgressPrevDistanceTracking = _trackProgressMaxThisRace;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().DistanceDriven(), increase, false);
  if (IsPlayer) LevelGoalCheck::SetDistance(_trackProgressMaxThisRace);
}

void DriftCar::TrackTime(float delta) {
  auto& rows = Data_Gameplay::StatsTracking();
  if (!IsRunning()) return;
  if (IsJumping()) {
    AddToStatsAndBoost(rows.AirTime(), delta, true);
    LevelGoalCheck::AddAirTime(delta);
    if (GameEngine::StatsTracking().GetStat(rows.AirTime(), 0) > 500 && !DAchievements::IsUnlocked("airtime500"))
      DAchievements::Unlock("airtime500");
  }
  if (_handling->IsStatMeterDrifting() && _handling->velocity() != engine::Vector3Zero)
    AddToStatsAndBoost(rows.DriftTime(), delta, true);
}

void DriftCar::AddDestructionPoints(int points) {
  if (!IsRunning()) return;
  _destructionPoints += points;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().Destruction(), float(points), true);
}

bool DriftCar::IsJumping() const {
  const bool isInAir = IsPlayer && _handling && !_handling->IsTouchingGround() && _handling->velocity() != engine::Vector3Zero;
  return isInAir && object->Transform()->Position().y > GroundHeight().value_or(0) + 2;
}

// ---- close calls: passing traffic within 3 m without a scratch

CloseCalls::Times DriftCar::CloseCallTimes() const {
  return {GameEngine::Instance()->TimeElapsed(), _timeLastTookDamage, _timeOfLastCivilianHit};
}
bool DriftCar::AllowCloseCalls() const { return IsPlayer && IsRunning() && _closeCalls.CanCount(CloseCallTimes()); }

Ref<CivilianCar> DriftCar::FindTrafficBeside() const {
  constexpr float reach = 3;  // m
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  const Vector3 from = object->Transform()->Position() + object->Transform()->Up() * .5f;
  const Vector3 right = (camera ? camera->object : object)->Transform()->Right();
  for (const Vector3& aside : {right, -right})
    if (const engine::RaycastHit hit = engine::Physics::Raycast(from, aside, reach, LayerMasks::EngineCivilian)) {
      const Ref<CivilianCar> other = hit.Object()->Get<CivilianCar>(engine::Reach::Above);
      if (float when = 0; other && !HasHitCivilianBefore(other, when)) return other;
    }
  return nullptr;
}

// What a close call gives: boost, and a pull by the other's wake, which counts in a boost, too. Each further one in a row gives more, and
// so does whoever comes towards the player.
struct CloseCallTuning {
  float moreInRow = .5f, most = 2.5f;  // times as much
  float against = 1;                   // the same on top, of boost alone
  float pull = 4, mostPull = 10;       // m/s
  float rate = 6;                      // shares of it in a second
  float rushes = 40;                   // m/s from which on its air is heard
};
static constexpr CloseCallTuning closeCallTuning;

void DriftCar::CheckCloseCalls(float delta) {
  const auto& tuning = closeCallTuning;
  const float pull = _drawnAlong * std::min(tuning.rate * delta, 1.f);
  _drawnAlong -= pull;
  _handling->AddVelocity(_handling->VelocityNormal() * pull);
  if (!AllowCloseCalls()) return;
  const CloseCalls::Pass pass = _closeCalls.Watch(CloseCallTimes(), [this] { return FindTrafficBeside(); });
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (pass.begins && _handling->VelocityMagnitude() > tuning.rushes) {
    KovraAudio::AudioManager::Play("carMisc/passBy", pass.whom->object);
    if (camera) camera->Buffet(engine::PlaceOf(*pass.whom));
  }
  if (!pass.counts) return;
  if (_audio) _audio->CloseCall(pass.inRow);
  const Row<DStatsTracking> closeCalls = Data_Gameplay::StatsTracking().CloseCalls();
  const float worth = std::min(1 + tuning.moreInRow * float(pass.inRow - 1), tuning.most);
  AddToStatsAndBoost(closeCalls, 1, true);
  _handling->AddToBoostMeter(
      closeCalls->boostRefillMultiplier * (worth - 1 + (pass.whom && pass.whom->IsOncoming() ? tuning.against : 0)), 1);
  _drawnAlong = std::min(_drawnAlong + tuning.pull * worth, tuning.mostPull);
  if (camera) camera->RushPast();
}

// ---- whoever drives close behind somebody meets less wind

void DriftCar::FeelSlipstream(float delta) {
  Slipstream::Wake best;
  const Slipstream::Mover own{engine::PlaceOf(*this), _handling->velocity()};
  const auto follow = [&](const engine::Component& other, Vector3 velocity) {
    const Slipstream::Wake wake = Slipstream::Behind({engine::PlaceOf(other), velocity}, own);
    if (wake.shelter > best.shelter) best = wake;
  };
  if (IsRunning() && !_isAnimated && _handling->IsTouchingGround()) {
    for (const Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
      if (rival && rival->object->IsActive() && !rival->DidCrash) follow(*rival, rival->Handling()->velocity());
    for (const CivilianCar* other : CivilianCar::OnRoad)
      if (!other->IsCrashed() && other->RB()) follow(*other, other->RB()->Velocity());
  }
  _slipstream.Feel(best, delta);
  if (_slipstream.IsIn()) AddToStatsAndBoost(Data_Gameplay::StatsTracking().SlipstreamTime(), delta, false);
}

// ---- what the tyres leave

void DriftCar::MakeSpray() {
  if (_surfaceSpray) _surfaceSpray->object->Destroy();  // of the race before, when the car comes from the pool
  if (!surfaceSprayTemplate || GameEngine::Instance()->GetColorGradeEnvironment() != COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast)
    return;
  _surfaceSpray = surfaceSprayTemplate->Copy(object)->Get<engine::ParticleSystem>();
}

// As it sets off, until it rolls as fast as its wheels turn, and as these catch up with the road after a leap. Later on others may
// crawl along.
float DriftCar::WheelSpin() const {
  constexpr float rolls = 28, start = 4;  // m/s; s
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) return _spinBeforeStart;
  if (_handling->IsTouchingGround() && _landed > 0) return _landed;
  if (!IsRunning() || _handling->ManualBrakeBuffer() > 0) return 0;
  if (!IsPlayer && GameEngine::Instance()->TimeElapsed() > start) return 0;
  return Clamp01(1 - _handling->VelocityMagnitude() / rolls);
}

// The view swings round whoever slides, long before that is deep: their tyres have to tell of it as soon.
float DriftCar::SlideShown() const {
  constexpr float begins = .15f, full = .65f;  // of the deepest
  return Clamp01((_handling->SlideDepth() - begins) / (full - begins));
}

void DriftCar::SmokeTyres(float amount, bool rearOnly) {
  if (amount <= 0) return;
  for (Ref<FxSmokeTyre> smoke : vehicle->TyreFx) {
    if (!smoke || (rearOnly && smoke->WheelIndex < 2)) continue;
    smoke->SetEmissionRateMultiplier(_fxQualityModifier);
    smoke->SetAmount(IsPlayer ? amount : amount * .25f, .15f);
  }
}

// Whoever slides well sees it: the more that has earned, the more embers fly.
void DriftCar::ShowEarned() {
  constexpr float much = .5f;  // of what can be earned
  const float shown = _handling->IsTouchingGround() ? Clamp01(_handling->SlideEarned() / much) : 0;
  for (Ref<FxSmokeTyre> tyre : vehicle->TyreFx)
    if (tyre && tyre->WheelIndex >= 2) tyre->SetEarned(shown);
}

void DriftCar::SmokeAndSpray(float delta) {
  const bool wet = GameEngine::Instance()->IsWet();
  if (IsPlayer) ShowEarned();
  if (_handling->IsTouchingGround() && !wet) {
    const float drift = _handling->DriftP(), brake = _handling->ManualBrakeBuffer();
    const float amount = brake > 0 ? Clamp01(brake * .5f) : std::max(0.f, (drift - .25f) / .75f);
    const float slides = std::max(amount, SlideShown());
    if (const float spin = WheelSpin(); spin > slides) SmokeTyres(spin, true);
    else SmokeTyres(slides, false);
  }
  _sprayTimer += delta;
  if (_sprayTimer <= .016f) return;
  _sprayTimer = 0;
  if (!_surfaceSpray || _handling->VelocityMagnitude() <= 20 || !_handling->IsTouchingGround()) return;
  const engine::Transform& place = *object->Transform();
  constexpr float halfTrack = .8f;  // m
  constexpr float more = 4;         // by both rear tyres, in turn
  const float slides = std::max(SlideShown(), WheelSpin());
  _spraySide = -_spraySide;
  _surfaceSpray->object->Transform()->SetPosition(
      place.Position() - place.Forward() * 1.5f + place.Right() * (_spraySide * halfTrack * slides));
  _surfaceSpray->Emit(1 + int(std::lround(slides * more * UserSettingsData::Quality()->smokeEmissionMultiplier)));
}

void DriftCar::AfterFrame() {
  if (!GameEngine::InstanceOrDefault() || !_handling || !vehicle) return;
  AlignBrakeLights();
  DrawSkidMarks();
}

bool DriftCar::IsSkidMarksActive() {
  if (!isSkidMarksActive)
    isSkidMarksActive =
        UserSettingsData::Quality()->skidmarks->GetProperty(IsPlayer ? DPurpose::ePurpose::player : DPurpose::ePurpose::opponent);
  return *isSkidMarksActive;
}
void DriftCar::DisableSkids() {
  isSkidMarksActive = false;
  _tyreMarks.End();
}

void DriftCar::DrawSkidMarks() {
  if (!SkidLineTemplate || !IsSkidMarksActive() || engine::SqrMagnitude(_handling->velocity()) <= .5f) return;
  std::array<TyreMarks::Tyre, 2> rear;
  if (_handling->DriftP() > .3f || _handling->ManualBrakeBuffer() > 0 || std::max(WheelSpin(), SlideShown()) > .1f)
    for (size_t i = 0; i < 2; ++i) {
      const WheelData& ground = _handling->WheelData()[i + 2];
      if (!ground.HasContact || ground.SurfaceType == Kovra::RoadSurfaceType::Water) continue;
      const Vector3 wheel = _handling->wheelAnchors()[i + 2]->Position();
      rear[i] = {true, {wheel.x, ground.ContactPoint.y + .05f, wheel.z}};
    }
  _tyreMarks.Draw(rear, [this] {
    Ref<engine::Transform> container = GameEngine::Instance()->skidLineContainer;
    Ref<SkidLine> mark = SkidLineTemplate->Copy(container ? container->object : nullptr)->Get<SkidLine>();
    mark->parentCar = object;
    return mark;
  });
}

// The glows stand a little in front of the lamps, whatever the view.
void DriftCar::AlignBrakeLights() {
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera) return;
  for (size_t i = 0; i < brakeLights.size(); ++i) {
    engine::Transform& light = *brakeLights[i];
    if (!light.object->IsActive()) continue;
    light.SetLocalPosition(vehicle->BrakeLightPositions[i]);
    light.SetPosition(light.Position() + engine::Normalized(camera->object->Transform()->Position() - light.Position()) * .2f);
  }
}

// ---- told by the collision resolver

void DriftCar::GroundReconnect(float landingForce, bool playCollisionSound) {
  _landed = Clamp01(landingForce);
  _handling->Squat(_landed);
  if (_audio) _audio->Landing(landingForce, playCollisionSound);
  if (playCollisionSound)
    GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::land, .eventObject = std::pair(IsPlayer, landingForce)});
}
void DriftCar::SparksLanding(float amplitude) {
  if (vehicle->SparkRear) vehicle->SparkRear->Emit(amplitude);
}

// It barks, spits fire and leaps on: whoever ends a good slide shall know that it was one. In a boost that goes without saying.
void DriftCar::ShowSlideEnd(float paid) {
  constexpr float little = .1f, much = .5f;
  if (!IsPlayer || paid < little || _handling->IsBoosting()) return;
  for (Ref<FxExhaust> exhaust : vehicle->ExhaustFx) exhaust->Backfire(Clamp01(paid / much));
  if (_audio) _audio->SlidePays(Clamp01(paid / much));
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->RushPast();
}

void DriftCar::SetAllowBoost(bool isAllowed) {
  allowBoost = isAllowed;
  if (!isAllowed) _handling->EndBoost(true);
}

}  // namespace KovraEngine
