#include "game/race/setpieces/TruckBossDamage.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Routine.h"
#include "engine/render/Renderer.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/FxDoor.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

REGISTER(TruckBossDamage);

static constexpr float shakeMagnitude = .6f;
static constexpr float burstInterval = .16f;  // s

void TruckBossDamage::Stage::Declare(engine::Declaration& d) {
  FIELD(Health);
  FIELD(Effect);
}

void TruckBossDamage::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Body);
  OPTIONAL(m_Trim);
  FIELD(m_Stages);
  OPTIONAL(m_Explosion);
  FIELD(m_Bursts);
  OPTIONAL(m_Debris);
  OPTIONAL(m_LastBlow);
}

void TruckBossDamage::SetTruck(Ref<KovraEngine::DriftCar> truck) {
  mTruck = truck;
  mHasBlownUp = false;
  if (!m_LastBlow) return;
  if (!mCameraTarget) mCameraTarget = engine::SceneObject::Create("look at", object)->Transform();
  m_LastBlow->customLookTarget = mCameraTarget;
  if (const Ref<KovraEngine::TakedownOpponentData> targetData = truck->object->Get<KovraEngine::TakedownOpponentData>())
    targetData->TakedownSequenceOverride = m_LastBlow;
}

// If the truck is behind the player, the camera is in front of the player and films both.
void TruckBossDamage::PrepareShot(float distanceAhead) {
  float& cameraZ = m_LastBlow->cameraDeviationPositionA.z;
  const bool isTruckBehind = distanceAhead < 0;
  cameraZ = isTruckBehind ? std::abs(cameraZ) : -std::abs(cameraZ);  // the player is between the camera and the truck
  m_LastBlow->lookAtPlayer = isTruckBehind;
}

// During the scene, the camera looks at the wreck until the player passes it, then along the road instead of back at the wreck.
void TruckBossDamage::UpdateLookAt() {
  constexpr float minDistanceAhead = 5;  // m ahead of the player
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!mCameraTarget || !player) return;
  const Vector3 toTruck = mTruck->vehicle->TransformBody->Position() - PositionOf(*player);
  const float distanceAhead = engine::Dot(toTruck, player->object->Transform()->Forward());
  const bool hasSceneBegun = mTruck->DidGetTakenDown;
  if (!hasSceneBegun) PrepareShot(distanceAhead);
  const bool isStillAhead = distanceAhead > minDistanceAhead;
  if (!hasSceneBegun || isStillAhead) mTargetFromPlayer = toTruck;
  mCameraTarget->SetPosition(PositionOf(*player) + mTargetFromPlayer);
}

void TruckBossDamage::EachFrame() {
  const bool isActive = mTruck && mTruck->object->IsActive();
  if (isActive) {
    ListenToCamera();
    UpdateLookAt();
    const engine::Transform& body = *mTruck->vehicle->TransformBody;
    m_Body->SetPositionAndRotation(body.Position(), body.Rotation());
    if (mTruck->DidGetTakenDown && !mHasBlownUp) {
      mHasBlownUp = true;
      StartRoutine(BlowUp());
    }
  }
  ShowTrim(isActive && !mHasBlownUp);
  UpdateFires(isActive);
}

// Listens to the race's camera as soon as it exists, since the race creates it after the truck.
void TruckBossDamage::ListenToCamera() {
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera || camera == mCamera) return;
  mCamera = camera;
  camera->OnCameraLateUpdate.Add<&TruckBossDamage::OnCameraLateUpdate>(this);
}

void TruckBossDamage::ShowTrim(bool isVisible) {
  if (!m_Trim) return;
  const bool wasVisible = m_Trim->IsSwitchedOn();
  m_Trim->SetActive(isVisible);
  if (!isVisible || wasVisible) return;
  // Closes the back doors, which the decoration covers.
  for (const Ref<FxDoor>& door : mTruck->vehicle->object->All<FxDoor>(engine::Scope::Descendants, engine::Inactive::Include))
    door->Clear();
}

// Lights the fires that match the truck's health: all of them after the last blow, none while the truck is inactive.
void TruckBossDamage::UpdateFires(bool isActive) {
  float health = 0;  // share of the truck's original health
  if (isActive && !mHasBlownUp) health = mTruck->Health() / std::max(mTruck->HealthStarting(), 1.f);
  for (const Stage& stage : m_Stages) {
    const bool isBurning = isActive && health < stage.Health;
    if (isBurning == stage.Effect->IsPlaying()) continue;
    if (isBurning) stage.Effect->Play();
    else stage.Effect->Stop();
  }
}

// Hides the truck's decoration while the truck's body is hidden because it would cover the whole picture; see NearObjectHider.
void TruckBossDamage::OnCameraLateUpdate() {
  if (!m_Trim || !mTruck || !mTruck->vehicle) return;
  const Ref<engine::MeshRenderer> truckBody = mTruck->vehicle->object->Get<engine::MeshRenderer>(engine::Scope::Descendants);
  if (truckBody) m_Trim->Get<engine::MeshRenderer>()->isShadowOnly = truckBody->isShadowOnly;
}

engine::Routine TruckBossDamage::BlowUp() {
  if (m_Debris) m_Debris->Scatter(object, *m_Body, mTruck->Handling()->velocity());
  Data_Audio::sounds().TrackExplosionSlowMotion()->Play(m_Body->object);  // the scene is in slow motion
  for (const Vector3& offset : m_Bursts) {
    const Vector3 position = m_Body->TransformPoint(offset);
    if (PyrotechnicsManager::IsInstantiated())
      PyrotechnicsManager::Instance()->CreateExplosion(
          m_Explosion, position, {.Damage = 0, .DamageRadius = 0, .Shockwave = false, .Shake = false, .Lifespan = 2});
    Data_Audio::sounds().HelicopterMissileExplode()->Play(m_Body->object);
    CarCamera::Explosion(shakeMagnitude);
    co_await engine::Seconds(burstInterval);
  }
}
