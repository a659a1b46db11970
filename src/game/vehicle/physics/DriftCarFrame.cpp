#include "core/Timers.h"
#include "engine/particles/ParticleSystem.h"
#include "game/audio/CarAudio.h"
#include "game/data/device/DPurpose.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/SkidLine.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

bool DriftCar::IsRunning() { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }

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

// ---- what the tyres leave

void DriftCar::MakeSpray() {
  if (_surfaceSpray) _surfaceSpray->object->Destroy();  // of the race before, when the car comes from the pool
  if (!surfaceSprayTemplate || GameEngine::Instance()->GetColorGradeEnvironment() != COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast)
    return;
  _surfaceSpray = surfaceSprayTemplate->Copy(object)->Get<engine::ParticleSystem>();
}

// As it sets off, until it rolls as fast as its wheels turn, and as these catch up with the road after a leap. Later on others may
// crawl along. Whoever pulls hard from the start spins longest.
float DriftCar::WheelSpin() const {
  constexpr float start = 4;                                        // s
  const float rolls = 28 * (1 + 2 * _handling->Character().pulls);  // m/s
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) return _spinBeforeStart;
  if (_handling->IsTouchingGround() && _landed > 0) return _landed;
  if (!IsRunning() || _handling->ManualBrakeBuffer() > 0) return 0;
  if (!IsPlayer && GameEngine::Instance()->TimeElapsed() > start) return 0;
  return Clamp01(1 - _handling->VelocityMagnitude() / rolls);
}

// The view swings round whoever slides, long before that is deep: their tyres have to tell of it as soon. A car that hardly slides
// leaves little smoke, unless it is just kept from an edge of the road.
float DriftCar::SlideShown() const {
  constexpr float begins = .15f, full = .65f;  // of the deepest
  constexpr float deep = 40;                   // degrees: where a car slides so far, its tyres show all that they can
  const float slides = Clamp01((_handling->SlideDepth() - begins) / (full - begins));
  return std::max(slides * Clamp01(_handling->Character().slide.deepest / deep), _handling->HeldOnRoad());
}

void DriftCar::SmokeTyres(float amount, bool rearOnly) {
  if (amount <= 0) return;
  for (Ref<FxSmokeTyre> smoke : vehicle->TyreFx) {
    if (!smoke || (rearOnly && smoke->WheelIndex < 2)) continue;
    smoke->SetEmissionRateMultiplier(_fxQualityModifier);
    smoke->SetAmount(IsPlayer ? amount : amount * .25f, .15f);
  }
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

void DriftCar::SetAllowBoost(bool isAllowed) {
  allowBoost = isAllowed;
  if (!isAllowed) _handling->EndBoost(true);
}

}  // namespace KovraEngine
